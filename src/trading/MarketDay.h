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
/// Whether trading ended for a day or night in between: over a break like the one at noon all orders live on.
bool HasClosed(const datacenter::TProductTradeTime& times, const QDateTime& since, const QDateTime& now);

/// The same now, for whoever knows only the code under which a contract is traded.
class ITradeHours {
public:
    virtual ~ITradeHours() = default;
    virtual bool IsOpen(const QString& tradeCode) const = 0;
    virtual bool HasClosed(const QString& tradeCode, const QDateTime& since) const = 0;
};

class TTradeHours : public ITradeHours {
public:
    explicit TTradeHours(const datacenter::TCodeHandler& codes) : codes_(codes) {}
    bool IsOpen(const QString& tradeCode) const override;
    bool HasClosed(const QString& tradeCode, const QDateTime& since) const override;

private:
    const datacenter::TCodeHandler& codes_;
};

}  // namespace trading
