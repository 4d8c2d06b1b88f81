#pragma once

#include "trading/auto/AutoPrices.h"
#include "trading/LineRequest.h"
#include "trading/MarketDay.h"
#include "trading/Operations.h"
#include "trading/OrderList.h"

namespace trading {

/// What automatic trading needs from the rest of the program.
class IAutoPort : public ITradeHours {
public:
    virtual TMarketPrices GetPrices(const datacenter::TQuoteCode& code) const = 0;
    /// Beijing time.
    virtual QDateTime Now() const = 0;
    /// The current trading day of the code's market, or the next one if it is over.
    virtual QDate MarketDay(const datacenter::TQuoteCode& code) const = 0;
    /// Milliseconds for measuring waits, unaffected by changes of the system time; see `TCounterHub::Now`.
    virtual qint64 Clock() const = 0;
    virtual ECounterType Type() const = 0;
    /// Whether the counter accepts orders of the account now, as it is logged in.
    virtual bool CanTrade(const QString& account) const = 0;
    /// Sends an order once, in the background.
    virtual void Send(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) = 0;
    /// Cancels an order in the same way. Whatever the answer is, only a report or a list proves that it has
    /// ended.
    virtual void Cancel(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) = 0;
    /// To be called when the counter has accepted an automatic order.
    virtual void Placed(const TPlacedOrder& order) = 0;
    /// Writes to the operation log.
    virtual void Log(const QString& text) = 0;
    /// Writes to the log and shows for some seconds that an order was sent automatically.
    virtual void TellSent(const QString& text) = 0;
    /// Writes to the log and informs the user, who needn't do anything.
    virtual void Tell(const QString& text) = 0;
    /// Writes to the log and warns the user: he has to act, or needn't any more. His money is in danger, or
    /// moves in a way that he can't expect.
    virtual void Warn(const QString& text) = 0;
    /// Loads today's orders and the positions soon.
    virtual void AskCounter() = 0;
    /// Checks all prices again soon, also if none changes.
    virtual void CheckSoon() = 0;
    /// Whether anything that is armed can be dealt now. If not, the counter may be off or settling the day,
    /// and its lists may lack what is there again tomorrow.
    virtual bool IsTrading() const = 0;
    /// Whether the market of anything armed opens within a minute. Lists then show with which orders it
    /// begins.
    virtual bool OpensSoon() const = 0;
    /// To be called when something has changed that pages show.
    virtual void NoteChange() = 0;
};

}  // namespace trading
