#include "tradeprog/core/PriceServer.h"

#include <QRegularExpression>

#include "platform/Gbk.h"

namespace tradeprog {
namespace {

constexpr int MostBytes = 16384;
constexpr int LongestPause = 5000;  // within a message
constexpr int SendInterval = 10000;

/// Messages end with a zero byte. An empty one, one that is too long and one that stops half-way end the
/// connection.
bool SplitMessages(QByteArray& received, int silence, QByteArrayList& messages) {
    for (qsizetype end; (end = received.indexOf('\0')) >= 0; received.remove(0, end + 1)) {
        if (end == 0) return false;
        messages.append(received.first(end));
    }
    return received.size() <= MostBytes && (received.isEmpty() || silence < LongestPause);
}

platform::TPushOptions Options(const platform::TServerAddress& server) {
    platform::TPushOptions options;
    options.Server = server;
    options.Server.Tls.reset();
    options.Split = SplitMessages;
    options.KeepAliveInterval = SendInterval;
    options.IdleText = "NoCode";
    return options;
}

}  // namespace

TPriceServer::TPriceServer(const platform::TServerAddress& server, QObject* parent)
    : QObject(parent), channel_(Options(server)) {
    connect(&channel_, &platform::TPushChannel::Received, this, [this](const QByteArray& message) {
        static const QRegularExpression lineEnd(QStringLiteral("\\r\\n|\\r|\\n"));
        for (const QString& line : platform::FromGbk(message).split(lineEnd))
            Q_EMIT Arrived(line);
    });
    connect(&channel_, &platform::TPushChannel::Connected, this, [this] {
        if (std::exchange(interrupted_, false)) Q_EMIT Reconnected();
    });
    connect(&channel_, &platform::TPushChannel::Disconnected, this, [this](bool, const QString& error) {
        interrupted_ = true;
        Q_EMIT Lost();
        if (!error.isEmpty()) Q_EMIT Failed(QStringLiteral("服务器地址错误或者服务器没有启动: ") + error);
    });
    channel_.Start();
}

void TPriceServer::SetSubscription(const QString& text) {
    channel_.SetText(platform::ToGbk(text));
}

}  // namespace tradeprog
