#pragma once

#include <QDateTime>

namespace datacenter {
struct TProductTradeTime;
class TCodeHandler;
}  // namespace datacenter

/// Trading days and opening hours of markets. All times are Beijing's.
namespace trading {

/// The trading day at this moment. Trading after midnight still belongs to the day on which the session
/// began. After the last session of a day, the next trading day begins.
QDate MarketDay(const datacenter::TProductTradeTime& times, const QDateTime& moment);

/// The day on which the night around this moment began. For contracts whose hours aren't known: a night
/// session may last until the morning.
QDate NightDay(const QDateTime& moment);

/// Whether the market is open. One without sessions is open all day on its trading days.
bool IsOpen(const datacenter::TProductTradeTime& times, const QDateTime& moment);
/// Whether a session begins within the next minute. A counter then knows with which orders it begins.
bool OpensSoon(const datacenter::TProductTradeTime& times, const QDateTime& moment);
/// The moment that the user means by a time of day: on the next trading day if it passed over an hour ago.
QDateTime MomentMeant(const datacenter::TProductTradeTime& times, const QTime& time, const QDateTime& now);
/// Whether the market has closed for a day or night between these moments. A break like the one at noon
/// doesn't count, as orders survive it. The last minute before a session counts as open.
bool HasClosed(const datacenter::TProductTradeTime& times, const QDateTime& since, const QDateTime& now);
/// Whether an order must have expired with its trading day, at any kind of counter. `named` is when a list
/// last contained it.
bool HasLapsed(const datacenter::TProductTradeTime& times, const QDateTime& placed, const QDateTime& named,
               const QDateTime& now);

/// The same questions for the present moment, by the trading code of a contract.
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
