#include "tradeprog/core/TradeServer.h"

#include <QFile>
#include <QPointer>

#include "platform/Gbk.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "platform/Secrets.h"
#include "tradeprog/core/DayLog.h"
#include "tradeprog/core/Operations.h"
#include "tradeprog/core/Settings.h"

namespace tradeprog {
namespace {

constexpr int ConnectTimeout = 10000;
constexpr int OrderTimeout = 30000;   // then the user is told that nobody knows
constexpr int QueryTimeout = 120000;  // a server may take its time over a long list
constexpr int LogoutTimeout = 2000;
constexpr qint64 MaxAnswer = 16 * 1024 * 1024;

/// Key, certificate and root certificate lie beside the program; the pass phrase is protected in CONFIG.INI.
platform::TTlsSettings TlsSettings() {
    const auto file = [](const char* ending) {
        const QString path = platform::AppPath(QStringLiteral("Tillbrook.") + QString::fromLatin1(ending));
        return QFile::exists(path) ? path : QString();
    };
    platform::TTlsSettings tls;
    tls.RootCertFile = file("PEM");
    tls.KeyFile = file("KEY");
    if (!tls.KeyFile.isEmpty()) tls.CertFile = file("CRT");
    tls.KeyPassPhrase =
        platform::UnprotectText(platform::TIniFile(ConfigIniPath())
                                    .ReadString(QStringLiteral("Tls"), QStringLiteral("PassPhrase"))
                                    .trimmed());
    tls.CheckHostName = tls.RootCertFile.isEmpty();  // a pinned certificate may name no host
    return tls;
}

TServerAnswer Send(const platform::TServerAddress& server, const QString& line, int operation,
                   const platform::TCancelFlag& cancel) {
    platform::TLineRequest request;
    request.Server = server;
    request.Bytes = platform::ToGbk(line) + "\r\n";
    request.ReadTimeout = operation == OpOrder || operation == OpCancel ? OrderTimeout : QueryTimeout;
    request.MaxSize = MaxAnswer;
    const platform::TLineAnswer answer = platform::SendLineRequest(request, &cancel);
    if (answer.IsOk()) return {platform::FromGbk(answer.Bytes)};
    const bool sent = answer.State != platform::ELineState::ConnectFailed;
    return {QStringLiteral("服务器地址错误或者服务器没有启动: ") + answer.Error,
            sent ? trading::EFate::Unknown : trading::EFate::NotSent};
}

}  // namespace

TTradeServer::TTradeServer(QObject* parent) : QObject(parent) {}

TTradeServer::~TTradeServer() = default;

void TTradeServer::Configure(const trading::TServerParam& server, const trading::TProxyParam& proxy) {
    trade_ = {server.Host, quint16(server.TradePort), proxy.ToSocks(), {}, ConnectTimeout};
    push_ = trade_;
    push_.Port = quint16(server.PricePort);
    if (server.Encrypt) trade_.Tls = TlsSettings();
}

bool TTradeServer::Request(QObject* receiver, const QString& line, TDeliver deliver) {
    const int operation = line.section(u'|', 0, 0).toInt();
    if (busy_.contains(operation)) return false;
    busy_.insert(operation);
    const int number = ++lastRequest_;
    Log(QStringLiteral("交易请求[%1]: %2").arg(number).arg(GetOpCodeName(operation)));
    platform::RunInBackground(
        this,
        [server = trade_, line, operation](const platform::TCancelFlag& cancel) {
            return Send(server, line, operation, cancel);
        },
        [this, number, operation, receiver = QPointer(receiver), deliver](const TServerAnswer& answer) {
            busy_.remove(operation);
            Log(QStringLiteral("交易应答[%1]: %2").arg(number).arg(answer.Text));
            if (receiver) deliver(answer);
        });
    return true;
}

void TTradeServer::Logout(const QString& user) {
    platform::TLineRequest request;
    request.Server = trade_;
    request.Server.ConnectTimeout = request.ReadTimeout = LogoutTimeout;
    request.Bytes = platform::ToGbk(QStringLiteral("%1|0|%2").arg(OpLogout).arg(user)) + "\r\n";
    platform::SendLineRequest(request);
}

void TTradeServer::Log(const QString& text) const {
    if (logging_) AppLog().Write(text);
}

}  // namespace tradeprog
