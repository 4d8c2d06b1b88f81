#include "tradesets/PageSetAccount.h"

#include <QPointer>

#include "tradedesk/OrderQuestions.h"
#include "tradedesk/SendOrder.h"

namespace tradesets {

using trading::EFate;
using trading::TTradeAnswer;

namespace {

constexpr int RetryWait = 5000;
constexpr qint64 PriceLife = 10000;  // ms; the price of an order that has waited longer is outdated
/// The constants of the exchange's servers, used if the file has none.
constexpr quint32 PasswordC1 = 500000, PasswordC2 = 12345;

trading::TPageSetSession MakeSession(const trading::TServerList& servers, const QString& section) {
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

TPageSetAccount::TPageSetAccount(tradedesk::ITradeDesk& desk, TPageSet set)
    : desk_(desk), set_(std::move(set)), notice_(QStringLiteral("登录交易帐户以后，本页自动登录。")) {
    retry_.setSingleShot(true);
    connect(&retry_, &QTimer::timeout, this, &TPageSetAccount::StartLogin);
    desk_.AddEndWarning(this, [this] { return GetEndWarning(); });
    const trading::TTradeSession& session = desk_.GetSession();
    connect(&session, &trading::TTradeSession::AccountRenewed, this, &TPageSetAccount::FollowCounter);
    connect(&session, &trading::TTradeSession::AccountAdded, this, [this] {
        if (!session_.GetUser().isEmpty()) return;
        const trading::TTradeAccount& first = desk_.GetSession().Accounts().front();
        session_ = MakeSession(desk_.GetSession().Servers(), set_.Section);
        session_.SetUser(first.Name, first.Password);
        session_.OnRefused([account = QPointer(this)](const QString& password, const QString& answer) {
            platform::PostToUserInterface([account, password, answer] {
                if (account) account->TakeRefusal(password, answer);
            });
        });
        Login(first.Password);
    });
}

void TPageSetAccount::FollowCounter(const QString& account) {
    if (account != session_.GetUser() || isLoggedIn_) return;
    Login(desk_.GetSession().Accounts().front().Password);
}

void TPageSetAccount::TakeRefusal(const QString& password, const QString& answer) {
    if (!isLoggedIn_ || password != session_.GetPassword()) return;  // the refusal of an earlier password
    const QString current = desk_.GetSession().Accounts().front().Password;
    if (current != password) return Login(current);
    isLoggedIn_ = false;
    wantsPassword_ = true;
    notice_ = QStringLiteral("没有登录：") + answer;
    Q_EMIT StateChanged();
}

QString TPageSetAccount::GetEndWarning() const {
    if (actions_.empty()) return {};
    QStringList waiting;
    for (const TAction& action : actions_)
        waiting += action.Name;
    const QString first = waiting.takeFirst();
    return QStringLiteral("%1还没有收到柜台答复，现在退出就不知道是否已经受理：%2。")
               .arg(set_.Caption, first) +
           (waiting.isEmpty() ? QString()
                              : QStringLiteral("还没有发出：%1。").arg(waiting.join(QStringLiteral("、"))));
}

void TPageSetAccount::Login(const QString& password) {
    retry_.stop();
    session_.SetUser(session_.GetUser(), password);
    wantsPassword_ = false;
    notice_ = QStringLiteral("正在登录，请稍候再操作。");
    Q_EMIT StateChanged();
    StartLogin();
}

QString TPageSetAccount::TryPassword(const QString& password) {
    retry_.stop();
    login_.Cancel();
    session_.SetUser(session_.GetUser(), password);
    TakeLogin(desk_.GetSession().Hub().Wait(MakeLogin()));
    return wantsPassword_ ? notice_ : QString();
}

trading::TTradeRequest TPageSetAccount::MakeLogin() const {
    return [session = session_, login = set_.Login, code = AnyCode()] { return login(session, code); };
}

void TPageSetAccount::StartLogin() {
    login_.Cancel();  // a login with an earlier password
    login_ = platform::RunInBackground(
        this, [login = MakeLogin()](const platform::TCancelFlag&) { return login(); },
        [this](const TTradeAnswer& answer) { TakeLogin(answer); });
}

void TPageSetAccount::TakeLogin(const TTradeAnswer& answer) {
    isLoggedIn_ = answer.Ok;
    wantsPassword_ = !answer.Ok && answer.Fate == EFate::Answered && !answer.Text.trimmed().isEmpty();
    const QString text = answer.Text.trimmed().isEmpty() ? QStringLiteral("没有收到答复") : answer.Text;
    notice_ = answer.Ok        ? QString()
              : wantsPassword_ ? QStringLiteral("没有登录：") + text
                               : QStringLiteral("没有登录，正在重新登录，请稍候再操作：") + text;
    if (!answer.Ok && !wantsPassword_) retry_.start(RetryWait);
    Q_EMIT StateChanged();
}

int TPageSetAccount::Act(const QString& what, TRequest request, TDone done, const QString& page,
                         std::function<bool()> begin) {
    const int number = ++lastAction_;
    if (!isLoggedIn_) {
        Tell(std::move(done),
             {{false, notice_, EFate::NotSent}, notice_, tradedesk::NamedResult(what, notice_)});
        return number;
    }
    actions_.push_back({number, what, page, std::move(request), std::move(done), std::move(begin)});
    if (actions_.size() == 1)
        SendNext();
    else
        desk_.AddLog(QStringLiteral("%1-%2-%3: 还没有发出，前一个请求还没有得到答复")
                         .arg(session_.GetUser(), set_.Caption, what));
    return number;
}

std::function<QString()> TPageSetAccount::Follow() const {
    return [this, follow = tradedesk::MakeOrderCheck(desk_, {})] { return isLoggedIn_ ? follow() : notice_; };
}

bool TPageSetAccount::IsHeldBack(int request) const {
    const auto action = std::ranges::find(actions_, request, &TAction::Number);
    return action != actions_.end() && action != actions_.begin();
}

void TPageSetAccount::Tell(TDone done, TResult result) {
    QMetaObject::invokeMethod(
        this, [done = std::move(done), result = std::move(result)] { done(result); }, Qt::QueuedConnection);
}

void TPageSetAccount::SendNext() {
    while (!actions_.empty() && actions_.front().Begin && !actions_.front().Begin())
        actions_.pop_front();
    if (actions_.empty()) return;
    platform::RunInBackground(
        this,
        [request = actions_.front().Request, session = session_](const platform::TCancelFlag&) {
            return request(session);
        },
        [this](const TTradeAnswer& answer) {
            const TAction action = std::move(actions_.front());
            actions_.pop_front();
            // The cancels that wait for this number: it belongs to a new order now, as numbers begin anew
            // each day.
            const QString orderNo =
                action.IsOrder && answer.Ok ? trading::ReadOrderNo(answer.Text) : QString();
            if (!orderNo.isEmpty())
                Withdraw(QStringLiteral("没有撤单：委托号%1现在是另一笔委托。").arg(orderNo),
                         [&orderNo](const TAction& waiting) { return waiting.Cancels == orderNo; });
            Withdraw(QStringLiteral("委托没有发出：柜台太慢，价格已经过时。"), [](const TAction& waiting) {
                return waiting.IsOrder && trading::TCounterHub::Now() > waiting.Since + PriceLife;
            });
            if (!actions_.empty()) {
                SendNext();
                Q_EMIT NextSent();
            }
            // Names the page set, as the counters and the other set have pages of the same name.
            const QString text = tradedesk::GetResultText(answer, action.Name,
                                                          set_.Caption + QStringLiteral(" - ") + action.Page);
            desk_.AddLog(
                QStringLiteral("%1-%2-%3")
                    .arg(session_.GetUser(), set_.Caption,
                         text.startsWith(action.Name) ? text : action.Name + QStringLiteral(": ") + text));
            if (answer.Fate != EFate::NotSent) Q_EMIT Acted();
            Tell(action.Done, {answer, text, tradedesk::NamedResult(action.Name, text)});
        });
}

void TPageSetAccount::Withdraw(const QString& why, const std::function<bool(const TAction&)>& isMeant) {
    std::erase_if(actions_, [&](TAction& waiting) {
        if (!isMeant(waiting)) return false;
        desk_.AddLog(QStringLiteral("%1-%2-%3: %4").arg(session_.GetUser(), set_.Caption, waiting.Name, why));
        Tell(std::move(waiting.Done),
             {{false, why, EFate::NotSent}, why, tradedesk::NamedResult(waiting.Name, why)});
        return true;
    });
}

int TPageSetAccount::CancelOrder(const QString& orderNo, const QString& what, TDone done) {
    const int number = Act(
        what, [orderNo](const trading::TPageSetSession& session) { return session.CancelEntrust(orderNo); },
        std::move(done));
    if (IsHeldBack(number)) actions_.back().Cancels = orderNo;
    return number;
}

int TPageSetAccount::PlaceOrder(const trading::TPlacedOrder& order, TDone done, std::function<bool()> begin) {
    const int number = Act(
        tradedesk::OrderText(order),
        [order, place = set_.PlaceOrder](const trading::TPageSetSession& session) {
            return place(session, order);
        },
        [this, order, done = std::move(done)](const TResult& result) {
            if (result.Answer.Ok) {
                trading::TPlacedOrder placed = order;
                placed.OrderNo = trading::ReadOrderNo(result.Answer.Text);
                Q_EMIT OrderPlaced(placed);
            }
            done(result);
        },
        QStringLiteral("委托查询"), std::move(begin));
    if (!actions_.empty() && actions_.back().Number == number) actions_.back().IsOrder = true;
    return number;
}

TTradeAnswer TPageSetAccount::ChangePassword(trading::EPasswordKind kind, const QString& oldPassword,
                                             const QString& newPassword) {
    if (!isLoggedIn_ && !wantsPassword_) return {false, notice_, EFate::NotSent};
    const trading::TCounterHub& hub = desk_.GetSession().Hub();
    TTradeAnswer answer = hub.Wait([session = session_, kind, oldPassword, newPassword] {
        return session.ChangePassword(oldPassword, kind, newPassword);
    });
    if (kind != trading::EPasswordKind::Trading) return answer;
    answer = trading::SettlePasswordChange(answer, oldPassword, newPassword, [&](const QString& password) {
        trading::TPageSetSession tried = session_;
        tried.SetUser(session_.GetUser(), password);
        const TTradeAnswer login =
            hub.Wait([tried, login = set_.Login, code = AnyCode()] { return login(tried, code); });
        // A query that fails for another reason, such as a missing contract, doesn't prove the password.
        return login.Ok && !trading::NamesFault(login.Text);
    });
    if (answer.Ok) session_.SetUser(session_.GetUser(), newPassword);
    // The new login shows whether the known password still works. If not, the user has to type it.
    if (answer.Fate == EFate::Unknown || (answer.Ok && !isLoggedIn_)) Login(session_.GetPassword());
    return answer;
}

}  // namespace tradesets
