#include "datacenter/LoginClient.h"

#include <QElapsedTimer>
#include <QHostAddress>

#include "datacenter/Frames.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace datacenter {

namespace {

struct TReply {
    QByteArray Message;
    QString Error;
};

bool IsThisComputer(const QString& host) {
    return host.compare(QLatin1String("localhost"), Qt::CaseInsensitive) == 0 ||
           QHostAddress(host).isLoopback();
}

// Runs on the thread of `TLoginClient`.
TReply Ask(const platform::TServerAddress& server, const QByteArray& request,
           const platform::TCancelFlag& cancel) {
    const QString address = QStringLiteral("%1:%2").arg(server.Host).arg(server.Port);
    QElapsedTimer clock;
    clock.start();
    platform::TTcpConnection connection(&cancel);
    if (!connection.Connect(server))
        return {{}, QStringLiteral("%1（%2）。").arg(connection.GetError(), address)};
    const auto left = [&] {
        return static_cast<int>(std::max<qint64>(0, server.ConnectTimeout - clock.elapsed()));
    };
    if (!connection.Send(request, left()))
        return {{}, QStringLiteral("登录服务器 %1 断开了连接。").arg(address)};

    QByteArray message;
    qint64 length = 0;  // 0 until the header has arrived
    while (length == 0 || message.size() < length) {
        const platform::TTcpConnection::EReceive result = connection.Receive(message, left());
        if (result == platform::TTcpConnection::EReceive::Nothing && left() == 0)
            return {{}, QStringLiteral("登录服务器 %1 没有响应。").arg(address)};
        if (result != platform::TTcpConnection::EReceive::Data &&
            result != platform::TTcpConnection::EReceive::Nothing)
            return {{}, QStringLiteral("登录服务器 %1 断开了连接。").arg(address)};
        length = LoginMessageLength(message);
        if (length < 0) return {{}, QStringLiteral("登录服务器 %1 的回答无法识别。").arg(address)};
    }
    return {message, {}};
}

}  // namespace

std::vector<TLoginServer> LoadLoginServers(QString* error) {
    const platform::TXmlLoadResult file =
        platform::LoadXmlFile(platform::AppPath(QStringLiteral("ServerListPre.xml")));
    std::vector<TLoginServer> servers;
    const QString tag = QStringLiteral("Server");
    for (QDomElement server = file.Document.documentElement().firstChildElement(tag); !server.isNull();
         server = server.nextSiblingElement(tag)) {
        servers.push_back({server.attribute(QStringLiteral("Name")), server.attribute(QStringLiteral("Host")),
                           static_cast<quint16>(platform::XmlInt(server, QStringLiteral("Port"))),
                           platform::XmlBool(server, QStringLiteral("Tls"), true)});
        if (!IsThisComputer(servers.back().Host)) continue;
        servers.back().DemoUser = server.attribute(QStringLiteral("DemoUser"));
        servers.back().DemoPassword = server.attribute(QStringLiteral("DemoPassword"));
    }
    if (error && servers.empty())
        *error = file.Error.isEmpty() ? QStringLiteral("ServerListPre.xml 中没有登录服务器。") : file.Error;
    return servers;
}

TLoginClient::TLoginClient(QObject* parent) : QObject(parent) {}

TLoginClient::~TLoginClient() {
    Cancel();
}

void TLoginClient::Login(const TLoginServer& server, const QString& user, const QString& password,
                         TCallback callback) {
    Cancel();
    platform::TServerAddress address;
    address.Host = server.Host;
    address.Port = server.Port;
    address.ConnectTimeout = timeout_;
    if (server.Tls && !IsThisComputer(server.Host)) address.Tls.emplace();

    const auto finish = [this, attempt = attempt_, callback = std::move(callback)](const TReply& reply) {
        if (attempt != attempt_) return;
        TLoginAnswer answer;
        answer.Message = reply.Error;
        callback(reply.Error.isEmpty() ? ReadLoginAnswer(reply.Message) : answer);
    };
    thread_ = std::thread([this, address, finish, request = EncodeLoginRequest(user, password)]() mutable {
        const TReply reply = Ask(address, request, cancel_);
        request.fill('\0');  // contains the password
        QMetaObject::invokeMethod(
            this, [finish, reply] { finish(reply); }, Qt::QueuedConnection);
    });
}

void TLoginClient::Cancel() {
    ++attempt_;
    cancel_ = true;
    if (thread_.joinable()) thread_.join();
    cancel_ = false;
}

}  // namespace datacenter
