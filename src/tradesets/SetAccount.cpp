#include "tradesets/SetAccount.h"

#include "tradedesk/SendOrder.h"

namespace tradesets {

using trading::EFate;
using trading::TTradeAnswer;

namespace {

constexpr int RetryWait = 5000;
/// Of the exchange's servers, where the file names no others.
constexpr quint32 PasswordC1 = 500000, PasswordC2 = 12345;

trading::TSetSession MakeSession(const trading::TServerList& servers, const QString& section) {
    const auto number = [&](const QString& key, quint32 other) {
        bool isNumber = false;
        const quint32 value = servers.ReadOption(section, key).toUInt(&isNumber);
        return isNumber ? value : other;
    };
    platform::TServerAddress server;
    server.Host = servers.ReadOption(section, QStringLiteral("Host"));
    server.Port = quint16(number(QStringLiteral("Port"), 0));
    server.Proxy = servers.ReadProxy().ToSocks();
    return {server, number(QStringLiteral("C1"), PasswordC1), number(QStringLiteral("C2"), PasswordC2)};
}

}  // namespace

TSetAccount::TSetAccount(tradedesk::ITradeDesk& desk, TPageSet set)
    : desk_(desk), set_(std::move(set)), notice_(QStringLiteral("登录交易帐户以后，本页自动登录。")) {
    retry_.setSingleShot(true);
    connect(&retry_, &QTimer::timeout, this, &TSetAccount::StartLogin);
    desk_.AddEndWarning(this, [this] { return GetEndWarning(); });
    connect(&desk_.GetSession(), &trading::TTradeSession::AccountAdded, this, [this] {
        if (!session_.GetUser().isEmpty()) return;
        const trading::TTradeAccount& first = desk_.GetSession().Accounts().front();
        session_ = MakeSession(desk_.GetSession().Servers(), set_.Section);
        session_.SetUser(first.Name, first.Password);
        Login(first.Password);
    });
}

QString TSetAccount::GetEndWarning() const {
    QStringList names;
    for (const TAction& action : underWay_)
        names += action.Name;
    return names.isEmpty() ? QString()
                           : QStringLiteral("%1还没有收到柜台答复，现在退出就不知道是否已经受理：%2。")
                                 .arg(set_.Caption, names.join(u'、'));
}

void TSetAccount::Login(const QString& password) {
    retry_.stop();
    session_.SetUser(session_.GetUser(), password);
    wantsPassword_ = false;
    notice_ = QStringLiteral("正在登录，请稍候...");
    Q_EMIT StateChanged();
    StartLogin();
}

void TSetAccount::StartLogin() {
    login_.Cancel();  // of another password
    login_ = platform::RunInBackground(
        this,
        [session = session_, login = set_.Login, code = AnyCode()](const platform::TCancelFlag&) {
            return login(session, code);
        },
        [this](const TTradeAnswer& answer) { TakeLogin(answer); });
}

void TSetAccount::TakeLogin(const TTradeAnswer& answer) {
    isLoggedIn_ = answer.Ok;
    wantsPassword_ = !answer.Ok && answer.Fate == EFate::Answered && !answer.Text.trimmed().isEmpty();
    const QString text = answer.Text.trimmed().isEmpty() ? QStringLiteral("没有收到答复") : answer.Text;
    notice_ = answer.Ok        ? QString()
              : wantsPassword_ ? QStringLiteral("没有登录：") + text
                               : QStringLiteral("没有登录，正在重试：") + text;
    if (!answer.Ok && !wantsPassword_) retry_.start(RetryWait);
    Q_EMIT StateChanged();
}

void TSetAccount::Act(const QString& what, TRequest request, TDone done, const QString& page) {
    if (!isLoggedIn_) return done({{false, notice_, EFate::NotSent}, notice_});
    const auto place = underWay_.insert(underWay_.end(), TAction{what});
    platform::RunInBackground(
        this,
        [request = std::move(request), session = session_](const platform::TCancelFlag&) {
            return request(session);
        },
        [this, what, place, done = std::move(done), page](const TTradeAnswer& answer) {
            underWay_.erase(place);
            const QString text = tradedesk::GetResultText(answer, what, page);
            desk_.AddLog(QStringLiteral("%1-%2-%3")
                             .arg(session_.GetUser(), set_.Caption,
                                  text.startsWith(what) ? text : what + QStringLiteral(": ") + text));
            if (answer.Fate != EFate::NotSent) Q_EMIT Acted();
            // Later: it may wait for the user.
            QMetaObject::invokeMethod(
                this, [done, result = TResult{answer, text}] { done(result); }, Qt::QueuedConnection);
        });
}

void TSetAccount::PlaceOrder(const trading::TPlacedOrder& order, TDone done) {
    Act(
        tradedesk::OrderText(order),
        [order, place = set_.PlaceOrder](const trading::TSetSession& session) {
            return place(session, order);
        },
        [this, order, done = std::move(done)](const TResult& result) {
            if (result.Answer.Ok) {
                trading::TPlacedOrder placed = order;
                placed.OrderNo = trading::ReadOrderNo(result.Answer.Text);
                Q_EMIT OrderPlaced(placed);
            }
            done(result);
        });
}

TTradeAnswer TSetAccount::ChangePassword(trading::EPasswordKind kind, const QString& oldPassword,
                                         const QString& newPassword) {
    if (!isLoggedIn_) return {false, notice_, EFate::NotSent};
    const trading::TCounterHub& hub = desk_.GetSession().Hub();
    TTradeAnswer answer = hub.Wait([session = session_, kind, oldPassword, newPassword] {
        return session.ChangePassword(oldPassword, kind, newPassword);
    });
    if (kind != trading::EPasswordKind::Trading) return answer;
    trading::TSetSession changed = session_;
    changed.SetUser(session_.GetUser(), newPassword);
    // A login shows which one counts: with the wrong one, orders could not even be cancelled.
    if (answer.Fate == EFate::Unknown &&
        hub.Wait([changed, login = set_.Login, code = AnyCode()] { return login(changed, code); }).Ok)
        answer = {true, QStringLiteral("密码修改成功")};
    if (answer.Ok) session_ = changed;
    // Should the old one no longer count, the user is asked for it.
    if (answer.Fate == EFate::Unknown) Login(session_.GetPassword());
    return answer;
}

}  // namespace tradesets
