#pragma once

#include <QDateTime>

namespace datacenter {
struct TProductTradeTime;
class TCodeHandler;
}  // namespace datacenter

/// What a market's sessions say of a moment; times are Beijing's.
namespace trading {

/// A market that goes on behind midnight still belongs to the day before, and after the last close the next
/// day that trades begins.
QDate MarketDay(const datacenter::TProductTradeTime& times, const QDateTime& moment);

/// A market without sessions is open on all its days.
bool IsOpen(const datacenter::TProductTradeTime& times, const QDateTime& moment);
/// In the last minute before a session, when a counter knows what it begins with.
bool OpensSoon(const datacenter::TProductTradeTime& times, const QDateTime& moment);
/// Whether trading ended for a day or night in between: over a break like the one at noon all orders live on.
/// The last minute before a session belongs to it.
bool HasClosed(const datacenter::TProductTradeTime& times, const QDateTime& since, const QDateTime& now);
/// Whether an order must have ended with its day, whatever the counter. `named`: by the last list that had
/// it.
bool HasLapsed(const datacenter::TProductTradeTime& times, const QDateTime& placed, const QDateTime& named,
               const QDateTime& now);

/// The same now, for whoever knows only the code under which a contract is traded.
class ITradeHours {
public:
    virtual ~ITradeHours() = default;
    virtual bool IsOpen(const QString& tradeCode) const = 0;
    virtual bool HasClosed(const QString& tradeCode, const QDateTime& since) const = 0;
    virtual bool HasLapsed(const QString& tradeCode, const QDateTime& placed,
                           const QDateTime& named) const = 0;
};

class TTradeHours : public ITradeHours {
public:
    explicit TTradeHours(const datacenter::TCodeHandler& codes) : codes_(codes) {}
    bool IsOpen(const QString& tradeCode) const override;
    bool HasClosed(const QString& tradeCode, const QDateTime& since) const override;
    bool HasLapsed(const QString& tradeCode, const QDateTime& placed, const QDateTime& named) const override;

private:
    const datacenter::TCodeHandler& codes_;
};

}  // namespace trading
