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
#include "trading/OrderList.h"

namespace trading {

/// Something that a counter told by itself.
struct TCounterEvent {
    QString Cap = {};  // "HQ" a quote, "HB" an order report, "OTHER" a notice
    QString ResultStr = {};
    qint64 ArrivedAt = 0;  // milliseconds, see TCounterHub::Now
};
using PThreadCALLProcedure = std::function<void(const TCounterEvent&)>;

/// Counters begin their numbers anew, some at night, some whenever they start: an order that nobody has named
/// for so long may have lost its number to another one.
constexpr qint64 NameLife = 10 * 60 * 1000;

using TTradeRequest = std::function<TTradeAnswer()>;

/// Everything that the counters send unasked, and the requests that are sent without anybody waiting. All
/// accounts on one counter share one connection, so each report comes once. User-interface thread.
class TCounterHub : public QObject {
    Q_OBJECT
public:
    explicit TCounterHub(QObject* parent = nullptr);
    ~TCounterHub() override;

    /// Called in the order of registration for everything from counters of this kind, as long as the owner
    /// lives.
    void RegisterCallback(ECounterType type, QObject* owner, PThreadCALLProcedure handler);
    void Deliver(ECounterType type, const TCounterEvent& event);

    /// An order or a cancel. Sends on a thread of its own, from any thread; `done` runs once on the
    /// user-interface thread. Reports on an order that nobody has heard of wait until it has run, so it must
    /// not wait for the user itself: ask him in a later call. The request holds a copy of its TCommon, as the
    /// password may change.
    void Post(ECounterType type, TTradeRequest request, std::function<void(const TTradeAnswer&)> done);
    int RequestsUnderWay() const { return int(underWay_.size()); }
    /// The orders that the answer names are known: their reports need not wait.
    void NameOrders(const TTradeAnswer& answer);
    /// Whether the number stood in the answer to an order since then, so that its sender knows it.
    bool IsAnswered(const QString& account, const QString& orderNo, qint64 since) const {
        return answered_.value({account, orderNo}, since - 1) >= since;
    }

    /// An order by hand whose answer never came: one like it in a list may be that one.
    void NoteLost(const TPlacedOrder& order) { lost_[Now()] = order; }
    bool HasLost(const TPlacedOrder& like) const;

    /// How a request is waited for that nothing may go on without, a login or a new password: `wait` runs it
    /// on another thread and may keep the event loop going. Without one, requests block.
    void SetWait(std::function<TTradeAnswer(const TTradeRequest&)> wait) { wait_ = std::move(wait); }
    TTradeAnswer Wait(const TTradeRequest& request) const { return wait_ ? wait_(request) : request(); }

    /// The counter's connection is held while at least one user is logged in there.
    void SetLoggedIn(ECounterType type, const platform::TServerAddress& pushServer, const QString& user,
                     bool on);

    /// False while a connection of somebody who is logged in is broken: reports may be missing.
    bool HearsReports() const;

    /// Milliseconds from the end of a connection to the next try; for counters that log in later.
    void SetRetryWait(int milliseconds) { retryWait_ = milliseconds; }
    int RetryWait() const { return retryWait_; }

    /// The clock of ArrivedAt.
    static qint64 Now() { return platform::ClockNow(); }

Q_SIGNALS:
    /// The counter refused a request that was sent at `askedAt` with this password because it doesn't know
    /// the user's login or password any more.
    void LoginRefused(const QString& user, const QString& password, const QString& answer, qint64 askedAt);
    /// The connection stands again after a break, in which reports may have been missed.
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
        quint64 LastRequest;  // when it came
    };
    using TKey = std::tuple<ECounterType, QString, quint16>;

    TChannel& GetChannel(ECounterType type, const platform::TServerAddress& server);
    /// To the callbacks, or among the held ones.
    void Pass(const THeldReport& report);
    bool MustWait(const QString& orderNo, quint64 lastRequest) const;
    void PassHeldReports();

    std::array<std::vector<TCallback>, CounterTypeCount> callbacks_;
    std::map<TKey, TChannel> channels_;
    int retryWait_ = 5000;
    std::function<TTradeAnswer(const TTradeRequest&)> wait_;

    const QPointer<TCounterHub> self_{this};  // for other threads to copy
    quint64 lastRequest_ = 0;
    std::map<quint64, std::unique_ptr<platform::TEndDelay>> underWay_;
    QHash<QString, qint64> named_;                         // order numbers and when they were last named
    QHash<std::pair<QString, QString>, qint64> answered_;  // with their accounts
    std::map<qint64, TPlacedOrder> lost_;                  // by when
    std::vector<THeldReport> heldReports_;
    QSet<QString> heldOrders_;
};

/// Cuts a counter's push stream into lines; see platform::TPushSplitter.
platform::TPushSplitter PushLineSplitter(ECounterType type);

/// Names the event by the line's first character; nothing for a line that has no meaning.
std::optional<TCounterEvent> ReadPushLine(ECounterType type, const QByteArray& line);

}  // namespace trading
