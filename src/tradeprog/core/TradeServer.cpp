#include "tradeprog/core/TradeServer.h"

#include <QDir>
#include <QFile>
#include <QPointer>

#include "platform/EndSignals.h"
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
constexpr int LogonTimeout = 15000;
constexpr int OrderTimeout = 15000;  // then the user is told that the order's fate is unknown
constexpr int AnswerTimeout = 30000;
constexpr int ListTimeout = 120000;  // long lists may take a while
constexpr int CodesTimeout = 5000;   // short, as nothing can be ordered before the codes have come
constexpr int LogoutTimeout = 2000;
/// Whether the operation changes something at the server. The program doesn't end before its answer or
/// timeout, so that the user learns its fate.
bool ChangesSomething(int operation) {
    return operation == OpOrder || operation == OpCancel || operation == OpTransfer ||
           operation == OpPassword;
}

constexpr qint64 MaxLine = 16 * 1024 * 1024, MaxDownload = 64 * 1024 * 1024;

/// `unanswered` is the number of requests of this operation in a row that got no answer.
int TimeoutOf(int operation, int unanswered) {
    switch (operation) {
        case OpCodes:  // doubled each time, for a slow server
            return unanswered < 5 ? CodesTimeout << unanswered : ListTimeout;
        case OpLogon:
            return LogonTimeout;
        case OpOrder:
        case OpCancel:
            return OrderTimeout;
        case OpOrders:
        case OpFills:
        case OpPositions:
        case OpCloses:
        case OpHistory:
        case OpTransfers:
            return ListTimeout;
        default:
            return AnswerTimeout;
    }
}

/// Key, certificate and root certificate are files beside the program. The pass phrase is stored in
/// CONFIG.INI in protected form.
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
    tls.CheckHostName = tls.RootCertFile.isEmpty();  // the exchange's own certificate may not name the host
    tls.AllowOld = !tls.RootCertFile.isEmpty();
    return tls;
}

trading::EFate FateOf(const platform::TLineAnswer& answer) {
    return answer.State == platform::ELineState::ConnectFailed ? trading::EFate::NotSent
                                                               : trading::EFate::Unknown;
}

TServerAnswer SendLine(const platform::TLineRequest& request, const platform::TCancelFlag& cancel) {
    const platform::TLineAnswer answer = platform::SendLineRequest(request, &cancel);
    if (!answer.IsOk()) {
        QString text = NoServerText() + answer.Error;
        if (request.Server.Tls && request.Server.Tls->RootCertFile.isEmpty() &&
            answer.State == platform::ELineState::ConnectFailed)
            text += QStringLiteral(
                        "\n服务器使用自己的证书时，请把交易所提供的 Tillbrook.PEM（需要客户端证书时"
                        "还有 Tillbrook.CRT 和 Tillbrook.KEY）放到 %1")
                        .arg(QDir::toNativeSeparators(platform::GetAppFolder()));
        return {text, FateOf(answer)};
    }
    const QString text = platform::FromGbk(answer.Bytes);
    if (text.trimmed().isEmpty())
        return {QStringLiteral("错误：服务器的应答是空的"), trading::EFate::Unknown};
    return {text};
}

TServerAnswer SendDownload(const platform::TLineRequest& request, const platform::TCancelFlag& cancel) {
    platform::TLineAnswer answer = platform::SendLineRequest(request, &cancel);
    if (answer.IsOk() || answer.Length == 0) return {{}, trading::EFate::Answered, answer.Bytes};
    const bool reached = answer.State != platform::ELineState::ConnectFailed;
    if (answer.State == platform::ELineState::NoContent) answer.Error = QStringLiteral("服务方无应答数据");
    return {(reached ? QStringLiteral("操作异常: ") : NoServerText()) + answer.Error, FateOf(answer)};
}

void Log(const QString& text) {
    AppLog().Write(text);
}

}  // namespace

QString NoServerText() {
    return QStringLiteral("服务器地址错误或者服务器没有启动: ");
}

TTradeServer::TTradeServer(QObject* parent) : QObject(parent) {}

TTradeServer::~TTradeServer() = default;

void TTradeServer::Configure(const trading::TServerParam& server, const trading::TProxyParam& proxy) {
    trade_ = {server.Host, quint16(server.TradePort), proxy.ToSocks(), {}, ConnectTimeout};
    id_ = IdOf(server);
    push_ = trade_;
    push_.Port = quint16(server.PricePort);
    if (server.Encrypt) trade_.Tls = TlsSettings();
}

bool TTradeServer::Request(QObject* receiver, const QString& line, TDeliver deliver) {
    platform::TLineRequest request;
    request.MaxSize = MaxLine;
    return Start(receiver, line, std::move(request), SendLine, std::move(deliver));
}

bool TTradeServer::Download(QObject* receiver, const QString& line, TProgress progress, TDeliver deliver) {
    platform::TLineRequest request;
    request.Form = platform::EAnswerForm::LengthPrefixed;
    request.MaxSize = MaxDownload;
    request.OnProgress = [progress, receiver = QPointer(receiver), last = -1](qint64 received,
                                                                              qint64 total) mutable {
        const int percent = int(received * 100 / total);
        if (percent == std::exchange(last, percent)) return;
        platform::PostToUserInterface([=] {
            if (receiver && progress) progress(percent);
        });
    };
    return Start(receiver, line, std::move(request), SendDownload, std::move(deliver));
}

bool TTradeServer::Start(QObject* receiver, const QString& line, platform::TLineRequest request,
                         const TWork& work, TDeliver deliver) {
    const int operation = line.section(u'|', 0, 0).toInt();
    // Cancels don't wait for each other: the server may take long over one of them.
    const bool waitsForOthers = operation != OpCancel;
    if (waitsForOthers && IsBusy(operation)) return false;
    const bool isLine = request.Form == platform::EAnswerForm::Line;
    request.Server = trade_;
    request.Bytes = platform::ToGbk(line) + "\r\n";
    request.ReadTimeout = isLine ? TimeoutOf(operation, unanswered_.value(operation)) : ListTimeout;
    request.LimitsSilence = request.ReadTimeout == ListTimeout || operation == OpCodes;
    const QString number = QStringLiteral("[%1]: ").arg(++lastRequest_);
    const bool logs = logging_;
    const auto step = [number, logs](const QString& text) {
        if (logs) Log(QStringLiteral("交易请求") + number + text);
    };
    const QString address = QStringLiteral("[%1][%2]").arg(trade_.Host).arg(trade_.Port);
    request.OnConnected = [step, address] { step(QStringLiteral("连接服务器%1成功.").arg(address)); };
    request.OnSent = [step] { step(QStringLiteral("请求已发送.")); };
    if (logs)
        Log((isLine ? QStringLiteral("交易请求") : QStringLiteral("获取文件")) + number +
            GetOpCodeName(operation));
    const auto delay = ChangesSomething(operation) ? std::make_shared<platform::TEndDelay>() : nullptr;
    const platform::TBackgroundTask task = platform::RunInBackground(
        this,
        [request, work, step, address](const platform::TCancelFlag& cancel) {
            step(QStringLiteral("开始连接服务器%1...").arg(address));
            TServerAnswer answer = work(request, cancel);
            if (answer.IsAnswered()) step(QStringLiteral("应答已返回."));
            return answer;
        },
        [this, number, operation, isLine, logs, receiver = QPointer(receiver), delay,
         deliver](const TServerAnswer& answer) {
            tasks_.erase(operation);
            unanswered_[operation] = answer.IsAnswered() ? 0 : unanswered_[operation] + 1;
            if (logs)
                Log((isLine ? QStringLiteral("交易应答") : QStringLiteral("文件返回")) + number +
                    (answer.Body.isEmpty() ? answer.Text : platform::FromGbk(answer.Body)));
            if (receiver) deliver(answer);
        });
    if (waitsForOthers) tasks_[operation] = task;
    return true;
}

void TTradeServer::Drop(int operation) {
    const auto task = tasks_.find(operation);
    if (task == tasks_.end()) return;
    task->second.Cancel();
    tasks_.erase(task);
}

void TTradeServer::Logout(const QString& user) {
    platform::TLineRequest request;
    request.Server = trade_;
    request.Server.ConnectTimeout = request.ReadTimeout = LogoutTimeout;
    request.Bytes = platform::ToGbk(QStringLiteral("%1|0|%2").arg(OpLogout).arg(user)) + "\r\n";
    platform::SendLineRequest(request);
}

}  // namespace tradeprog
