#include "trading/TradeSession.h"

#include "foundation/Dialogs.h"
#include "platform/Background.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"

namespace trading {

namespace {

constexpr qsizetype ShortestKinds = 5;

constexpr int CodesInterval = 3600 * 1000;

constexpr int RenewalWaits = 6;  // between two automatic logins, in retry waits of the connection
/// Milliseconds. If an automatic login is lost sooner, somebody else may be using the account; the next one
/// is delayed as long.
constexpr int ShortestLogin = 60000;

bool IsPort(int port) {
    return port > 0 && port <= 0xFFFF;
}

}  // namespace

TTradeAnswer SettlePasswordChange(const TTradeAnswer& answer, const QString& oldPassword,
                                  const QString& newPassword,
                                  const std::function<bool(const QString& password)>& counts) {
    if (answer.Fate != EFate::Unknown) return answer;
    if (counts(newPassword)) return {true, QStringLiteral("密码修改成功")};
    if (counts(oldPassword)) return {false, QStringLiteral("密码没有修改，原始密码仍然有效。")};
    return answer;
}

TTradeSession::TTradeSession(QObject* parent)
    : QObject(parent), servers_(platform::AppPath(QStringLiteral("ClientTradeServer.ini"))) {
    connect(&hub_, &TCounterHub::LoginRefused, this, &TTradeSession::TakeRefusal);
    connect(&hub_, &TCounterHub::Reconnected, this, &TTradeSession::AskCodes);
    connect(&renewal_, &QTimer::timeout, this, &TTradeSession::AskCodes);
    renewal_.start(CodesInterval);
}

void TTradeSession::TakeRefusal(const QString& user, const QString& password, const QString& answer,
                                qint64 askedAt) {
    const qsizetype place = AccountNames().indexOf(user);
    if (place < 0) return;
    TTradeAccount& account = accounts_[place];
    if (account.IsLost || askedAt < account.LoginAt || password != account.Password) return;
    account.IsLost = true;
    account.IsLossTold = false;
    const bool isSoon = account.RenewedAt > 0 && TCounterHub::Now() < account.RenewedAt + ShortestLogin;
    if (!isSoon && !IsPasswordRefused(answer)) return Renew(user);
    TellLoss(account, answer);
    if (isSoon) QTimer::singleShot(ShortestLogin, this, [this, user] { Renew(user); });
}

void TTradeSession::TellLoss(TTradeAccount& account, const QString& answer) {
    if (std::exchange(account.IsLossTold, true)) return;
    const QString user = account.Name;
    Q_EMIT LoginLost(user, answer);
}

void TTradeSession::Renew(const QString& user) {
    const TTradeAccount& account = accounts_[AccountNames().indexOf(user)];
    if (!account.IsLost) return;
    platform::RunInBackground(
        this, [common = *account.Common](const platform::TCancelFlag&) { return common.Login(); },
        [this, user](const TTradeAnswer& answer) { TakeRenewal(user, answer); });
}

void TTradeSession::TakeRenewal(const QString& user, const TTradeAnswer& answer) {
    TTradeAccount& account = accounts_[AccountNames().indexOf(user)];
    if (!account.IsLost) return;  // the user has logged in meanwhile
    if (answer.Ok) {
        account.RenewedAt = TCounterHub::Now();
        return SetRenewed(account, account.Password);
    }
    if (!IsPasswordRefused(answer.Text))
        QTimer::singleShot(RenewalWaits * hub_.RetryWait(), this, [this, user] { Renew(user); });
    TellLoss(account, answer.Text);
}

void TTradeSession::SetRenewed(TTradeAccount& account, const QString& password) {
    account.Password = password;
    account.Common->SetUser(account.Name, password);  // other holders of the object get the password, too
    account.LoginAt = TCounterHub::Now();
    account.IsLost = account.IsLossTold = false;
    const QString user = account.Name;
    Q_EMIT AccountRenewed(user);
}

QStringList TTradeSession::AccountNames() const {
    QStringList names;
    for (const TTradeAccount& account : accounts_)
        names += account.Name;
    return names;
}

TTradeAnswer TTradeSession::ChangePassword(int account, const QString& oldPassword,
                                           const QString& newPassword) {
    TTradeAccount& owner = accounts_[account];
    const auto with = [&owner](const QString& password) {
        TCommon common(*owner.Common);
        common.SetUser(owner.Name, password);
        return common;
    };
    TTradeAnswer answer = with(oldPassword).ChangePassword(newPassword);
    if (answer.Text.trimmed().isEmpty()) answer.Fate = EFate::Unknown;
    answer = SettlePasswordChange(answer, oldPassword, newPassword,
                                  [&with](const QString& tried) { return with(tried).Login().Ok; });
    if (SaysSuccess(answer.Text)) SetRenewed(owner, newPassword);
    return answer;
}

TLoginResult TTradeSession::Login(const QString& server, const QString& user, const QString& password,
                                  const std::function<void(const QString&)>& tell) {
    if (accounts_.empty()) server_ = servers_.ReadServer(server);
    if (!IsPort(server_.TradePort) || !IsPort(server_.PricePort))
        return {false, QStringLiteral("登录失败!"), QStringLiteral("服务器的端口必须在1到65535之间")};

    tell(QStringLiteral("正在登录，请稍候..."));
    const std::shared_ptr<TCommon> common = CreateTradeAdapter(server_.JK, hub_);
    if (!common) return {false, QStringLiteral("登录失败!"), QStringLiteral("服务器的接口类型不能使用")};
    common->SetServer(server_.Host, quint16(server_.TradePort), quint16(server_.PricePort));
    common->SetUser(user, password);
    const TTradeAnswer answer = common->Login();
    if (!answer.Ok)
        return {false, QStringLiteral("登录失败!"),
                answer.Text.trimmed().isEmpty() ? QStringLiteral("柜台的应答是空的，请重试") : answer.Text};

    if (const qsizetype known = AccountNames().indexOf(user); known >= 0) {
        SetRenewed(accounts_[known], password);
        AskCodes();
        return {true, QStringLiteral("登录成功!"), {}};
    }
    if (accounts_.empty())
        if (const QString error = LoadCodes(*common, tell); !error.isEmpty()) return {false, error, error};
    common->HearReports();  // not before: the user may choose another server after an error
    accounts_.push_back({user, password, common, TCounterHub::Now()});
    Q_EMIT AccountAdded();
    return {true, QStringLiteral("登录成功!"), {}};
}

QString TTradeSession::LoadCodes(TCommon& common, const std::function<void(const QString&)>& tell) {
    tell(QStringLiteral("正在下载代码表..."));
    const TTradeAnswer list = common.GetCodeList();
    const std::optional<QStringList> codes = list.Ok ? ParseCodeList(list.Text) : std::nullopt;
    if (!codes) return QStringLiteral("代码表下载失败，请重新登录！");

    tell(QStringLiteral("正在下载代码分类表..."));
    const TTradeAnswer kinds = common.GetCodeKinds();
    const QString text = CodeKindsToIniText(kinds.Text);
    if (!kinds.Ok || text.size() < ShortestKinds) return QStringLiteral("代码分类表下载失败，请重新登录！");
    QString error;
    if (!platform::WriteFileSafely(platform::AppPath(QStringLiteral("ClientTradeCodeTypeInfo.ini")),
                                   platform::ToGbk(text), &error))
        foundation::ReportUnsaved(error);
    tradeCodes_ = *codes;
    groups_ = ParseCodeGroups(text);
    tell(QStringLiteral("代码分类表下载成功！"));
    return {};
}

void TTradeSession::AskCodes() {
    if (accounts_.empty()) return;
    platform::RunInBackground(
        this,
        [common = *accounts_[0].Common](const platform::TCancelFlag&) {
            return std::pair(common.GetCodeList(), common.GetCodeKinds());
        },
        [this](const std::pair<TTradeAnswer, TTradeAnswer>& answers) {
            const auto& [list, kinds] = answers;
            const std::optional<QStringList> codes = list.Ok ? ParseCodeList(list.Text) : std::nullopt;
            const std::vector<TCodeGroup> groups = ParseCodeGroups(CodeKindsToIniText(kinds.Text));
            if (!codes || !kinds.Ok || groups.empty()) return;
            if (*codes == tradeCodes_ && groups == groups_) return;
            tradeCodes_ = *codes;
            groups_ = groups;
            Q_EMIT CodesChanged();
        });
}

}  // namespace trading
