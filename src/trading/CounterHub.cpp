#include "trading/CounterHub.h"

#include <QScopeGuard>

#include "platform/Gbk.h"

namespace trading {

namespace {

constexpr int UnfinishedLineWait = 200;  // counters two and three may leave out the line end
constexpr int LineTimeout = 5000;
constexpr int SilenceLimit = 60000;
constexpr qsizetype ShortestLine = 5;
constexpr qsizetype MaxLineSize = 1024 * 1024;

bool IsScrambled(const QByteArray& bytes) {
    return !bytes.isEmpty() && quint8(bytes[0]) >= 0x80;
}

}  // namespace

platform::TPushSplitter PushLineSplitter(ECounterType type) {
    return [type](QByteArray& received, int silence, QByteArrayList& lines) {
        while (!received.isEmpty()) {
            // A scrambled character may hold the byte of a line feed.
            const bool scrambled = IsScrambled(received);
            const qsizetype end = scrambled ? received.indexOf("\r\n") : received.indexOf('\n');
            if (end < 0) break;
            lines += received.first(end > 0 && received[end - 1] == '\r' ? end - 1 : end);
            received.remove(0, end + (scrambled ? 2 : 1));
        }
        if (received.isEmpty()) return true;
        if (type == ECounterType::One || IsScrambled(received))
            return silence < LineTimeout && received.size() < MaxLineSize;
        if (silence >= UnfinishedLineWait) lines += std::exchange(received, {});
        return received.size() < MaxLineSize;
    };
}

std::optional<TCounterEvent> ReadPushLine(ECounterType type, const QByteArray& line) {
    // Unscrambled before anything is trimmed: its last byte may look like a blank.
    QString text = platform::FromGbk(IsScrambled(line) ? ScrambleWireText(line) : line);
    const QString trimmed = text.trimmed();
    if (trimmed.isEmpty()) return std::nullopt;
    if (type == ECounterType::One) {
        if (platform::GbkLength(trimmed) < ShortestLine) return std::nullopt;
        text = trimmed;
    }
    TCounterEvent event;
    event.Cap = text[0] == u'0'   ? QStringLiteral("HQ")
                : text[0] == u'1' ? QStringLiteral("HB")
                                  : QStringLiteral("OTHER");
    event.ResultStr = text;
    return event;
}

TCounterHub::TCounterHub(QObject* parent) : QObject(parent) {}

TCounterHub::~TCounterHub() = default;

qint64 TCounterHub::Now() {
    return platform::TPushChannel::Now();
}

void TCounterHub::RegisterCallback(ECounterType type, PThreadCALLProcedure handler) {
    if (handler) callbacks_[int(type)].push_back(std::move(handler));
}

void TCounterHub::Deliver(ECounterType type, const TCounterEvent& event) {
    CallBetweenRequests([this, type, event] {
        const auto callbacks = callbacks_[int(type)];  // a handler may register another one
        for (const PThreadCALLProcedure& callback : callbacks)
            callback(event);
    });
}

TTradeAnswer TCounterHub::Wait(const TTradeRequest& request) {
    if (!wait_) return request();
    ++waiting_;
    const auto end = qScopeGuard([this] {
        --waiting_;
        // Later, when whoever asked has dealt with the answer.
        QMetaObject::invokeMethod(this, &TCounterHub::CallNextHeld, Qt::QueuedConnection);
    });
    return wait_(request);
}

void TCounterHub::CallBetweenRequests(std::function<void()> call) {
    if (waiting_ == 0 && held_.empty()) return call();
    held_.push_back(std::move(call));
}

void TCounterHub::CallNextHeld() {
    if (waiting_ > 0 || held_.empty()) return;
    const std::function<void()> call = std::move(held_.front());
    held_.pop_front();
    if (!held_.empty()) QMetaObject::invokeMethod(this, &TCounterHub::CallNextHeld, Qt::QueuedConnection);
    call();
}

TCounterHub::TChannel& TCounterHub::GetChannel(ECounterType type, const platform::TServerAddress& server) {
    TChannel& channel = channels_[{type, server.Host.toLower(), server.Port}];
    if (channel.Push) return channel;
    platform::TPushOptions options;
    options.Server = server;
    options.Split = PushLineSplitter(type);
    options.RetryWait = retryWait_;
    if (type == ECounterType::One) options.SilenceLimit = SilenceLimit;
    channel.Push = std::make_unique<platform::TPushChannel>(std::move(options));

    using platform::TPushChannel;
    TPushChannel* const push = channel.Push.get();
    connect(push, &TPushChannel::Received, this, [this, type, push](const QByteArray& line) {
        std::optional<TCounterEvent> event = ReadPushLine(type, line);
        if (!event) return;
        event->ArrivedAt = push->GetArrivalTime();
        Deliver(type, *event);
    });
    connect(push, &TPushChannel::Connected, this, [this, type, &channel] {
        if (std::exchange(channel.Interrupted, false))
            CallBetweenRequests([this, type] { Q_EMIT Reconnected(type); });
    });
    connect(push, &TPushChannel::Disconnected, this, [this, type, &channel](bool wasConnected) {
        channel.Interrupted = true;
        const QString notice = wasConnected ? QStringLiteral("9读取失败") : QStringLiteral("9连接失败");
        if (type == ECounterType::One) Deliver(type, {.Cap = QStringLiteral("OTHER"), .ResultStr = notice});
    });
    return channel;
}

void TCounterHub::SetLoggedIn(ECounterType type, const platform::TServerAddress& pushServer,
                              const QString& user, bool on) {
    TChannel& channel = GetChannel(type, pushServer);
    if (on) {
        channel.Users += user;
        channel.Push->Start();
        return;
    }
    channel.Users -= user;
    if (!channel.Users.isEmpty()) return;
    if (type == ECounterType::One)
        channel.Push->StopAfterConnection();
    else
        channel.Push->Stop();
}

}  // namespace trading
