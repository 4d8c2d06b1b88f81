#pragma once

#include <QObject>
#include <QSet>

#include <array>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <tuple>
#include <vector>

#include "platform/PushChannel.h"
#include "trading/LineRequest.h"
#include "trading/Operations.h"

namespace trading {

/// Something that a counter told by itself, or the answer of a query in the background.
struct TCounterEvent {
    QString User = {};     // only of an answer
    QString Cap = {};      // "HQ" a quote, "HB" an order report, "OTHER" a notice, or the query's name
    QString Request = {};  // only of an answer. Holds the password: not for logs or windows
    QString ResultStr = {};
    qint64 ArrivedAt = 0;  // milliseconds, see TCounterHub::Now
};
using PThreadCALLProcedure = std::function<void(const TCounterEvent&)>;

using TTradeRequest = std::function<TTradeAnswer()>;

/// Everything that the counters send unasked. All accounts on one counter share one connection, so each
/// report comes once. User-interface thread.
class TCounterHub : public QObject {
    Q_OBJECT
public:
    explicit TCounterHub(QObject* parent = nullptr);
    ~TCounterHub() override;

    /// Called in the order of registration for everything from counters of this kind.
    void RegisterCallback(ECounterType type, PThreadCALLProcedure handler);
    void Deliver(ECounterType type, const TCounterEvent& event);

    /// How a request is waited for: `wait` runs it on another thread and may keep the event loop going.
    /// Without one, requests block.
    void SetWait(std::function<TTradeAnswer(const TTradeRequest&)> wait) { wait_ = std::move(wait); }
    /// Everything that counters tell meanwhile is held back, so that no report overtakes an order's answer.
    TTradeAnswer Wait(const TTradeRequest& request);
    /// Calls at once, or after the request that is being waited for and what was held back before.
    void CallBetweenRequests(std::function<void()> call);

    /// The counter's connection is held while at least one user is logged in there.
    void SetLoggedIn(ECounterType type, const platform::TServerAddress& pushServer, const QString& user,
                     bool on);

    /// Milliseconds from the end of a connection to the next try; for counters that log in later.
    void SetRetryWait(int milliseconds) { retryWait_ = milliseconds; }

    /// The clock of ArrivedAt.
    static qint64 Now();

Q_SIGNALS:
    /// The connection stands again after a break, in which reports may have been missed.
    void Reconnected(trading::ECounterType type);

private:
    struct TChannel {
        std::unique_ptr<platform::TPushChannel> Push;
        QSet<QString> Users;
        bool Interrupted = false;
    };
    using TKey = std::tuple<ECounterType, QString, quint16>;

    TChannel& GetChannel(ECounterType type, const platform::TServerAddress& server);
    void CallNextHeld();

    std::array<std::vector<PThreadCALLProcedure>, CounterTypeCount> callbacks_;
    std::map<TKey, TChannel> channels_;
    int retryWait_ = 5000;
    std::function<TTradeAnswer(const TTradeRequest&)> wait_;
    int waiting_ = 0;
    std::deque<std::function<void()>> held_;
};

/// Cuts a counter's push stream into lines; see platform::TPushSplitter.
platform::TPushSplitter PushLineSplitter(ECounterType type);

/// Names the event by the line's first character; nothing for a line that has no meaning.
std::optional<TCounterEvent> ReadPushLine(ECounterType type, const QByteArray& line);

}  // namespace trading
