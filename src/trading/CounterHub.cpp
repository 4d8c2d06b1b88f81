#include "trading/CounterHub.h"

#include <QThread>

#include "platform/Gbk.h"
#include "trading/OrderReport.h"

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
            // In a scrambled line, a character may contain the byte of a line feed, so only CR LF ends it.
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
    // The line is decoded before it is trimmed, as the last byte of a scrambled one may look like a blank.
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

void TCounterHub::RegisterCallback(ECounterType type, QObject* owner, PThreadCALLProcedure handler) {
    std::vector<TCallback>& callbacks = callbacks_[int(type)];
    std::erase_if(callbacks, [](const TCallback& callback) { return !callback.Owner; });
    callbacks.push_back({owner, std::move(handler)});
}

void TCounterHub::Deliver(ECounterType type, const TCounterEvent& event) {
    Pass({type, event, lastRequest_});
}

bool TCounterHub::MustWait(const QString& orderNo, quint64 lastRequest) const {
    if (heldOrders_.contains(orderNo)) return true;  // keeps the reports on an order in sequence
    if (underWay_.empty() || underWay_.begin()->first > lastRequest) return false;
    const auto named = answeredNumbers_.find(WithoutZeros(orderNo));
    return named == answeredNumbers_.end() || *named + OrderNumberLifetime < Now();
}

void TCounterHub::Pass(const THeldReport& report) {
    if (report.Event.Cap == QStringLiteral("HB") && !underWay_.empty()) {
        const std::vector<TOrderReport> orders = ParseOrderReports(report.Type, report.Event.ResultStr);
        if (std::ranges::any_of(orders, [&](const TOrderReport& order) {
                return MustWait(order.OrderNo, report.LastRequest);
            })) {
            for (const TOrderReport& order : orders)
                heldOrders_ += order.OrderNo;
            heldReports_.push_back(report);
            return;
        }
    }
    const auto callbacks = callbacks_[int(report.Type)];  // a copy, as a handler may register another one
    for (const TCallback& callback : callbacks)
        if (callback.Owner) callback.Handler(report.Event);
}

void TCounterHub::PassHeldReports() {
    heldOrders_.clear();
    for (const THeldReport& report : std::exchange(heldReports_, {}))
        Pass(report);
}

void TCounterHub::NoteOrderNumbers(const TTradeAnswer& answer) {
    for (const QString& orderNo : answer.OrderNos) {
        answeredNumbers_[WithoutZeros(orderNo)] = Now();
        if (answer.IsAcceptance) answered_[{answer.Account, WithoutZeros(orderNo)}] = Now();
    }
}

void TCounterHub::Post(ECounterType type, TTradeRequest request,
                       std::function<void(const TTradeAnswer&)> done) {
    if (thread() != QThread::currentThread())
        return platform::PostToUserInterface([hub = self_, type, request, done] {
            if (hub) hub->Post(type, request, done);
        });
    const quint64 id = ++lastRequest_;
    underWay_[id] = std::make_unique<platform::TEndDelay>();
    platform::RunInBackground(
        this, [request = std::move(request)](const platform::TCancelFlag&) { return request(); },
        [this, id, done = std::move(done)](const TTradeAnswer& answer) {
            const auto release = [hub = QPointer(this), id, &answer] {
                if (!hub) return;
                hub->NoteOrderNumbers(answer);
                hub->underWay_.erase(id);
                hub->PassHeldReports();
            };
            try {
                if (done) done(answer);
            } catch (...) {
                release();
                throw;
            }
            release();
        });
}

bool TCounterHub::HasLost(const TPlacedOrder& like) const {
    return std::any_of(lost_.lower_bound(Now() - OrderNumberLifetime), lost_.end(),
                       [&like](const auto& lost) {
                           TPlacedOrder order = lost.second;
                           order.Price = like.Price;
                           return order == like;
                       });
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
    // Tells the user why no deals are reported. The first kind of counter has notices of its own, one for
    // each failed try.
    const auto tell = [this, type](const QString& notice) {
        Deliver(type, {.Cap = QStringLiteral("OTHER"), .ResultStr = notice});
    };
    connect(push, &TPushChannel::Connected, this, [this, type, tell, &channel] {
        if (type != ECounterType::One) tell(QStringLiteral("开始接收行情和成交回报"));
        if (std::exchange(channel.Interrupted, false)) Q_EMIT Reconnected(type);
    });
    connect(push, &TPushChannel::Disconnected, this,
            [type, tell, &channel](bool wasConnected, const QString& error) {
                const bool isNew = !std::exchange(channel.Interrupted, true);
                if (wasConnected && error.isEmpty()) return;  // only a new connection after a long silence
                if (type == ECounterType::One)
                    tell(wasConnected ? QStringLiteral("回报读取失败") : QStringLiteral("回报连接失败"));
                else if (isNew)
                    tell(QStringLiteral("行情和回报申请失败"));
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

bool TCounterHub::HearsReports() const {
    return std::ranges::none_of(channels_, [](const auto& entry) {
        return entry.second.Interrupted && !entry.second.Users.isEmpty();
    });
}

}  // namespace trading
