#include "trading/TradeSession.h"

#include "foundation/Dialogs.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"

namespace trading {

namespace {

constexpr qsizetype ShortestKinds = 5;

bool IsPort(int port) {
    return port > 0 && port <= 0xFFFF;
}

}  // namespace

TTradeSession::TTradeSession(QObject* parent)
    : QObject(parent), servers_(platform::AppPath(QStringLiteral("ClientTradeServer.ini"))) {}

QStringList TTradeSession::AccountNames() const {
    QStringList names;
    for (const TTradeAccount& account : accounts_)
        names += account.Name;
    return names;
}

TTradeAnswer TTradeSession::ChangePassword(int account, const QString& password) {
    TTradeAccount& owner = accounts_[account];
    TTradeAnswer answer = owner.Common->ChangePassword(password);
    if (answer.Text.trimmed().isEmpty()) answer.Fate = EFate::Unknown;
    if (answer.Fate == EFate::Unknown) {
        TCommon changed(*owner.Common);
        changed.SetUser(owner.Name, password);
        if (changed.Login().Ok) answer = {true, QStringLiteral("密码修改成功")};
    }
    if (answer.Text.contains(QStringLiteral("成功"))) {
        owner.Password = password;
        owner.Common->SetUser(owner.Name, password);
    }
    return answer;
}

TLoginResult TTradeSession::Login(const QString& server, const QString& user, const QString& password,
                                  const std::function<void(const QString&)>& tell) {
    if (AccountNames().contains(user)) return {false, {}, QStringLiteral("该帐户已经录！")};
    if (accounts_.empty()) server_ = servers_.ReadServer(server);
    if (!IsPort(server_.TradePort) || !IsPort(server_.PricePort))
        return {false, QStringLiteral("登陆失败!"), QStringLiteral("服务器的端口必须在1到65535之间")};

    tell(QStringLiteral("正在登陆，请稍候..."));
    const std::shared_ptr<TCommon> common = CreateTradeAdapter(server_.JK, hub_);
    if (!common) return {false, QStringLiteral("登陆失败!"), QStringLiteral("服务器的接口类型不能使用")};
    common->SetServer(server_.Host, quint16(server_.TradePort), quint16(server_.PricePort));
    common->SetUser(user, password);
    const TTradeAnswer answer = common->Login();
    if (!answer.Ok) return {false, QStringLiteral("登陆失败!"), answer.Text};

    if (accounts_.empty())
        if (const QString error = LoadCodes(*common, tell); !error.isEmpty()) return {false, error, error};
    accounts_.push_back({user, password, common});
    Q_EMIT AccountAdded();
    return {true, QStringLiteral("登陆成功!"), {}};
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

}  // namespace trading
