#pragma once

#include <QMap>

#include "trading/auto/AutoTables.h"

namespace trading {

/// What automatic trading needs of the program around it.
class IAutoPort : public ITradeHours {
public:
    virtual TMarketPrices GetPrices(const datacenter::TQuoteCode& code) const = 0;
    /// The clock of days and times, Beijing's.
    virtual QDateTime Now() const = 0;
    /// The day of the code's market that goes on, or else the next one.
    virtual QDate MarketDay(const datacenter::TQuoteCode& code) const = 0;
    /// The clock of waiting, which nobody sets: TCounterHub::Now.
    virtual qint64 Clock() const = 0;
    virtual ECounterType Type() const = 0;
    /// Whether the counter takes orders of the account now: it is logged in.
    virtual bool CanTrade(const QString& account) const = 0;
    /// In the background, once.
    virtual void Send(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) = 0;
    /// The same. Whatever the answer is: only a report or a list proves that the order has ended.
    virtual void Cancel(const TPlacedOrder& order, std::function<void(const TTradeAnswer&)> done) = 0;
    /// An order of the machine stands at the counter.
    virtual void Placed(const TPlacedOrder& order) = 0;
    /// The operation log.
    virtual void Log(const QString& text) = 0;
    /// The same, and the user hears of it. There is nothing that he has to do.
    virtual void Tell(const QString& text) = 0;
    /// The same, and he has to act on it, or not any more: his money is in danger or moves in a way he can't
    /// expect.
    virtual void Warn(const QString& text) = 0;
    /// Today's orders and the positions are wanted soon.
    virtual void AskCounter() = 0;
    /// Whether anything that is armed can deal now. While nothing can, a counter may be away or settle the
    /// day, and its lists may lack what is there tomorrow.
    virtual bool IsTrading() const = 0;
    /// Whether anything that is armed opens within a minute: lists say now which orders it begins with.
    virtual bool OpensSoon() const = 0;
    /// Something that pages show has changed.
    virtual void NoteChange() = 0;
};

/// Sends the orders and triggers that the monitors decide on, logs every answer, and tells the user what came
/// of those that open; of positions TPositionNews tells. An order that never left may go again after some
/// seconds; any other is sent once.
class TAutoSender {
public:
    TAutoSender(IAutoPort& port, TAutoTables& tables) : port_(port), tables_(tables) {}

    /// False for some seconds after an order for it never left.
    bool CanSend(TEntryId entry) const { return tables_.NotBefore(entry) <= port_.Clock(); }
    using TDone = std::function<void(const TTradeAnswer&)>;
    /// `why`: the price that fired it. `done` gets the answer, and tells the user itself.
    void Open(TEntryId entry, qint64 price, const QString& why, const TDone& done = {});
    /// So much of what is still to be closed of the opening order's deals.
    void Close(TOrderId opening, int quantity, qint64 price, const QString& why);
    /// The trigger came when its own stop or profit had been passed: it has ended.
    void GiveUp(TEntryId entry, const QString& why);
    /// The position's stop has been passed, and nobody trades on the other side: it waits for a price.
    void WaitForPrice(TOrderId opening, const QString& why);
    /// Its price has come, and the user's own closing orders are for the rest of the position.
    void WaitForUser(TOrderId opening);

    /// After a report or a list.
    void OrderChanged(TOrderId order);
    /// Once a second: tells of triggers' orders that stay undealt.
    void Tick();

private:
    struct TUndealt {
        qint64 Since = 0;   // when it went out, or was last told
        int ToldRest = -1;  // in the last warning
    };

    void OpeningAnswered(TOrderId order, const TTradeAnswer& answer, const QString& why, bool isTold);
    void ClosingAnswered(TOrderId order, const TTradeAnswer& answer, const QString& why);
    /// An opening order's deals are waited for.
    void NoteTaken(TOrderId order);
    /// Not more than once for each order.
    void WarnOnce(TOrderId order, const QString& text);

    IAutoPort& port_;
    TAutoTables& tables_;
    QMap<TOrderId, TUndealt> undealt_;  // orders of triggers
    QSet<TOrderId> told_;               // what ended badly
    QSet<TOrderId> fateless_;           // nobody knew whether the counter took it
};

}  // namespace trading
