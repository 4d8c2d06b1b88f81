#pragma once

#include <QMap>

#include "trading/auto/AutoTables.h"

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
    /// Writes to the log and shows for some seconds that a stop or trigger has sent its order.
    virtual void TellSent(const QString& text) = 0;
    /// Writes to the log and informs the user, who needn't do anything.
    virtual void Tell(const QString& text) = 0;
    /// Writes to the log and warns the user: he has to act, or needn't any more. His money is in danger, or
    /// moves in a way that he can't expect.
    virtual void Warn(const QString& text) = 0;
    /// Loads today's orders and the positions soon.
    virtual void AskCounter() = 0;
    /// Whether anything that is armed can be dealt now. If not, the counter may be off or settling the day,
    /// and its lists may lack what is there again tomorrow.
    virtual bool IsTrading() const = 0;
    /// Whether the market of anything armed opens within a minute. Lists then show with which orders it
    /// begins.
    virtual bool OpensSoon() const = 0;
    /// To be called when something has changed that pages show.
    virtual void NoteChange() = 0;
};

/// Sends the orders and triggers that the monitors decide on, logs every answer, and tells the user the
/// result of opening orders; messages about positions come from `TPositionAlerts`. An order that could not be
/// sent may be tried again after some seconds; any other is sent only once.
class TAutoSender {
public:
    TAutoSender(IAutoPort& port, TAutoTables& tables) : port_(port), tables_(tables) {}

    /// False for some seconds after an order for the entry could not be sent.
    bool CanSend(TEntryId entry) const { return tables_.NotBefore(entry) <= port_.Clock(); }
    using TDone = std::function<void(const TTradeAnswer&)>;
    /// Sends the entry's order. `why` names the price that triggered it. If there is a `done`, it gets the
    /// answer, and tells the user itself. A trigger that closes goes on waiting while other closing orders
    /// take up the whole position.
    void Open(TEntryId entry, qint64 price, const QString& why, const TDone& done = {});
    /// Sends an order that closes this many lots of what the order `opening` has opened.
    void Close(TOrderId opening, int quantity, qint64 price, const QString& why);
    /// Ends a trigger whose own stop or profit level had been passed when its price came. The user is warned.
    void GiveUp(TEntryId entry, const QString& why);
    /// Notes that a position has passed its stop, but can't be closed until somebody trades on the other
    /// side.
    void WaitForPrice(TOrderId opening, const QString& why);
    /// Notes that a position has reached its price, but that the user's own closing orders take up the rest
    /// of it.
    void WaitForUser(TOrderId opening);

    /// To be called when a report or a list has changed the order.
    void OrderChanged(TOrderId order);
    /// To be called once a second, after the prices were checked. Warns the user of triggered orders that
    /// stay undealt, and of triggers whose position is closed.
    void Tick();

private:
    struct TUndealt {
        qint64 Since = 0;   // when it was sent, or the user was last warned
        int ToldRest = -1;  // undealt lots in the last warning
    };

    struct TRefused {
        qint64 At;
        QString Text;  // the warning, if the trigger has to be given up
    };

    void WaitForUser(TEntryId trigger, const QString& why);
    /// Warns the user of a refused order. A trigger that was to close lots goes on waiting if the next list
    /// shows that other orders take them up: the counter has refused its order because of them.
    void TakeRefusal(TOrderId order, const QString& text);
    void CheckRefused();
    void OpeningAnswered(TOrderId order, const TTradeAnswer& answer, const QString& why, bool isTold);
    void ClosingAnswered(TOrderId order, const TTradeAnswer& answer, const QString& why);
    /// Watches from now on whether the order is dealt, if it belongs to a trigger.
    void NoteTaken(TOrderId order);
    /// Warns the user, but only once for each order.
    void WarnOnce(TOrderId order, const QString& text);

    IAutoPort& port_;
    TAutoTables& tables_;
    QMap<TOrderId, TUndealt> undealt_;  // orders of triggers that are not fully dealt
    QSet<TOrderId> told_;               // orders that `WarnOnce` has warned of
    QSet<TOrderId> fateless_;           // orders that the counter may or may not have accepted
    QMap<TOrderId, TRefused> refused_;  // closing orders of triggers, until a list shows why
    qint64 askedAt_ = 0;                // when a waiting trigger last needed the counter's lists
};

}  // namespace trading
