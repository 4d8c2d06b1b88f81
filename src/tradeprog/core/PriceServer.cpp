#include "tradeprog/core/PriceServer.h"

#include <QRegularExpression>

#include "platform/Gbk.h"
#include "tradeprog/core/TradeServer.h"

namespace tradeprog {
namespace {

constexpr int MostBytes = 16384;
constexpr int LongestPause = 5000;  // in ms, between two parts of a message
constexpr int SendInterval = 10000;
constexpr int BacklogTime = 500;  // in ms, to read what has piled up before the connection is replaced

/// Splits off the messages, which end with a zero byte. False ends the connection: after an empty message,
/// one that is too long, and one that stopped half-way.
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

TPriceServer::TPriceServer(const platform::TServerAddress& server, const TPushTimes& times, QObject* parent)
    : QObject(parent), channel_(Options(server)) {
    silence_.setSingleShot(true);
    silence_.setInterval(times.Silence);
    connect(&silence_, &QTimer::timeout, this, &TPriceServer::Renew);
    check_.setSingleShot(true);
    check_.setInterval(times.QuoteWait);
    connect(&check_, &QTimer::timeout, this, &TPriceServer::Checked);
    backlog_.setSingleShot(true);
    backlog_.setInterval(BacklogTime);
    connect(&backlog_, &QTimer::timeout, this, &TPriceServer::Renew);

    connect(&channel_, &platform::TPushChannel::Received, this, [this](const QByteArray& message) {
        static const QRegularExpression lineEnd(QStringLiteral("\\r\\n|\\r|\\n"));
        silence_.start();
        for (const QString& line : platform::FromGbk(message).split(lineEnd))
            Q_EMIT Arrived(line);
    });
    connect(&channel_, &platform::TPushChannel::Connected, this, [this] {
        silence_.start();
        const bool wasLost = std::exchange(lost_, false);
        if (std::exchange(interrupted_, false)) Q_EMIT Reconnected(wasLost);
    });
    connect(&channel_, &platform::TPushChannel::Disconnected, this,
            [this](bool, const QString& error) { Lose(error); });
    channel_.Start();
}

void TPriceServer::Renew() {
    interrupted_ = true;
    backlog_.stop();
    Q_EMIT Renewing();
    check_.start();
    channel_.Stop();
    channel_.Start();
}

void TPriceServer::Lose(const QString& error) {
    silence_.stop();
    check_.stop();
    interrupted_ = lost_ = true;
    Q_EMIT Renewing();
    Q_EMIT Checked();
    if (!error.isEmpty()) Q_EMIT Failed(NoServerText() + error);
}

void TPriceServer::SetSubscription(const QString& text) {
    channel_.SetText(platform::ToGbk(text));
}

}  // namespace tradeprog
