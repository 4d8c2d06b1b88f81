#pragma once

#include <QObject>
#include <QPointer>
#include <QSet>

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <tuple>
#include <vector>

#include "platform/Clock.h"
#include "platform/EndSignals.h"
#include "platform/PushChannel.h"
#include "trading/LineRequest.h"
#include "trading/Operations.h"
#include "trading/OrderIdentity.h"
#include "trading/OrderList.h"

namespace trading {

/// A message that a counter sends unasked.
struct TCounterEvent {
    QString Cap = {};  // "HQ" a quote, "HB" an order report, "OTHER" a notice
    QString ResultStr = {};
    qint64 ArrivedAt = 0;  // milliseconds, see TCounterHub::Now
};
using PThreadCALLProcedure = std::function<void(const TCounterEvent&)>;

/// Milliseconds for which an order number is taken to mean the same order, since an answer or list last
/// contained it. Counters start their numbers again, some every night, some at each restart.
constexpr qint64 OrderNumberLifetime = 10 * 60 * 1000;

using TTradeRequest = std::function<TTradeAnswer()>;

/// Receives what the counters send unasked, and sends orders in the background. All accounts at one counter
/// share a connection, so that each report arrives only once. User-interface thread.
class TCounterHub : public QObject {
    Q_OBJECT
public:
    explicit TCounterHub(QObject* parent = nullptr);
    ~TCounterHub() override;

    /// Calls the handler for every message from counters of this kind until the owner is destroyed. Handlers
    /// are called in the order of registration.
    void RegisterCallback(ECounterType type, QObject* owner, PThreadCALLProcedure handler);
    void Deliver(ECounterType type, const TCounterEvent& event);

    /// Sends an order or a cancel in the background. Can be called from any thread; `done` is called once, on
    /// the user-interface thread. Reports on unknown orders are held back until `done` has returned, so it
    /// must not wait for the user: open message boxes in a later call. The request must hold a copy of its
    /// `TCommon`, as the user may change the password meanwhile.
    void Post(ECounterType type, TTradeRequest request, std::function<void(const TTradeAnswer&)> done);
    int RequestsUnderWay() const { return int(underWay_.size()); }
    /// Notes that the orders in the answer are known now, so that reports on them are not held back.
    void NoteOrderNumbers(const TTradeAnswer& answer);
    /// Whether an order of the account that this program has sent was accepted under this number since then.
    bool IsAnswered(const QString& account, const QString& orderNo, qint64 since) const {
        return answered_.value({account, WithoutZeros(orderNo)}, since - 1) >= since;
    }

    /// Notes an order of the user whose answer never came. A similar order in the counter's list may be that
    /// one.
    void NoteLost(const TPlacedOrder& order) { lost_[Now()] = order; }
    bool HasLost(const TPlacedOrder& like) const;
    /// Whether automatic trading has closed lots since then that the order is to close. `SetFindClosing` sets
    /// how that is found out.
    bool IsClosedAutomatically(const TPlacedOrder& order, qint64 since) const {
        return findClosing_ && findClosing_(order, since);
    }
    using TFindClosing = std::function<bool(const TPlacedOrder& order, qint64 since)>;
    void SetFindClosing(TFindClosing find) { findClosing_ = std::move(find); }

    /// Sets how the user-interface thread waits for a request, such as a login or a new password: `wait` runs
    /// it on another thread, and may keep the event loop running. Without `wait`, the thread blocks.
    void SetWait(std::function<TTradeAnswer(const TTradeRequest&)> wait) { wait_ = std::move(wait); }
    TTradeAnswer Wait(const TTradeRequest& request) const { return wait_ ? wait_(request) : request(); }

    /// To be called when a user has logged in or out. The connection for reports is kept while anybody is
    /// logged in at that counter.
    void SetLoggedIn(ECounterType type, const platform::TServerAddress& pushServer, const QString& user,
                     bool on);

    /// False while a connection that logged-in users need is broken, so that reports may be missing.
    bool HearsReports() const;

    /// Milliseconds until a broken connection is tried again. Applies to counters at which nobody has logged
    /// in yet.
    void SetRetryWait(int milliseconds) { retryWait_ = milliseconds; }
    int RetryWait() const { return retryWait_; }

    /// Milliseconds on the clock of `ArrivedAt`; see `platform::ClockNow`.
    static qint64 Now() { return platform::ClockNow(); }

Q_SIGNALS:
    /// The counter has refused a request, as it doesn't accept the user's login or password any more. The
    /// request was sent at `askedAt` with this password.
    void LoginRefused(const QString& user, const QString& password, const QString& answer, qint64 askedAt);
    /// Emitted by whoever sends an order of the user: when it leaves, and when it is answered.
    void Sending(const trading::TPlacedOrder& order);
    void Answered(const trading::TPlacedOrder& order, const trading::TTradeAnswer& answer);
    /// The connection is back after a break, in which reports may have been missed.
    void Reconnected(trading::ECounterType type);

private:
    struct TChannel {
        std::unique_ptr<platform::TPushChannel> Push;
        QSet<QString> Users;
        bool Interrupted = false;
    };
    struct TCallback {
        QPointer<QObject> Owner;
        PThreadCALLProcedure Handler;
    };
    struct THeldReport {
        ECounterType Type;
        TCounterEvent Event;
        quint64 LastRequest;  // the newest request when the report came
    };
    using TKey = std::tuple<ECounterType, QString, quint16>;

    TChannel& GetChannel(ECounterType type, const platform::TServerAddress& server);
    /// Hands the report to the callbacks, or holds it back.
    void Pass(const THeldReport& report);
    bool MustWait(const QString& orderNo, quint64 lastRequest) const;
    void PassHeldReports();

    std::array<std::vector<TCallback>, CounterTypeCount> callbacks_;
    std::map<TKey, TChannel> channels_;
    int retryWait_ = 5000;
    std::function<TTradeAnswer(const TTradeRequest&)> wait_;

    const QPointer<TCounterHub> self_{this};  // copied by other threads, which may outlive the hub
    quint64 lastRequest_ = 0;
    std::map<quint64, std::unique_ptr<platform::TEndDelay>> underWay_;
    QHash<QString, qint64> answeredNumbers_;  // order numbers, and when an answer last contained them
    QHash<std::pair<QString, QString>, qint64> answered_;  // accepted orders by account and number, and when
    std::map<qint64, TPlacedOrder> lost_;                  // orders without an answer, by time
    TFindClosing findClosing_;
    std::vector<THeldReport> heldReports_;
    QSet<QString> heldOrders_;
};

/// Cuts a counter's push stream into lines; see platform::TPushSplitter.
platform::TPushSplitter PushLineSplitter(ECounterType type);

/// Turns a pushed line into an event, whose kind depends on the first character. nullopt if the line is empty
/// or too short.
std::optional<TCounterEvent> ReadPushLine(ECounterType type, const QByteArray& line);

}  // namespace trading
