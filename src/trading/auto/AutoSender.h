#pragma once

#include <QMap>

#include "trading/auto/AutoPort.h"
#include "trading/auto/AutoTables.h"

namespace trading {

/// Sends the orders and triggers that the monitors decide on, logs every answer, and tells the user the
/// result of opening orders; messages about positions come from `TPositionAlerts`. An order that could not be
/// sent may be tried again after some seconds; any other is sent only once.
class TAutoSender {
public:
    TAutoSender(IAutoPort& port, TAutoTables& tables) : port_(port), tables_(tables) {}

    /// Whether an order can be sent now for the entry, whose price is reached. Not for some seconds after one
    /// that could not be sent, and while others close its position: the price is checked again soon then.
    bool CanSend(TEntryId entry);
    using TDone = std::function<void(const TTradeAnswer&)>;
    /// Sends the entry's order. `why` names the price that triggered it. If there is a `done`, it gets the
    /// answer, and tells the user itself. A trigger that closes orders only lots that no other closing order
    /// is for. It doesn't order the rest later, and is given up if there are none.
    void Open(TEntryId entry, qint64 price, const QString& why, const TDone& done = {});
    /// Sends an order that closes this many lots of what the order `opening` has opened.
    void Close(TOrderId opening, int quantity, qint64 price, const QString& why);
    /// Ends a trigger that can't order at its price, for example as its own stop had been passed. The user is
    /// warned.
    void GiveUp(TEntryId trigger, const QString& why);
    /// Notes that a position has passed its stop, but can't be closed until somebody trades on the other
    /// side.
    void WaitForPrice(TOrderId opening, const QString& why);
    /// Notes that a position has reached its price, but that the user's own closing orders take up the rest
    /// of it.
    void WaitForUser(TOrderId opening);

    /// To be called when a report or a list has changed the order.
    void OrderChanged(TOrderId order);
    /// To be called once a second, after the prices were checked. Warns the user of triggered orders that
    /// stay undealt, and of triggers that would close a later position.
    void Tick();

private:
    struct TUndealt {
        qint64 Since = 0;   // when it was sent, or the user was last warned
        int ToldRest = -1;  // undealt lots in the last warning
    };
    /// An entry that waits at its price until others have closed lots of its position.
    struct THold {
        qint64 Since = 0, LastAt = 0;
    };

    /// `bound`: lots of the trigger that it couldn't order, as other closing orders are for them.
    void OpeningAnswered(TOrderId order, const TTradeAnswer& answer, const QString& why, int bound,
                         bool isTold);
    void ClosingAnswered(TOrderId order, const TTradeAnswer& answer, const QString& why);
    /// Watches from now on whether the order is dealt, if it belongs to a trigger.
    void NoteTaken(TOrderId order);
    /// Warns the user, but only once for each order.
    void WarnOnce(TOrderId order, const QString& text);
    void TellStray();

    IAutoPort& port_;
    TAutoTables& tables_;
    QMap<TEntryId, THold> holds_;
    QMap<TOrderId, TUndealt> undealt_;  // orders of triggers that are not fully dealt
    QSet<TOrderId> told_;               // orders that `WarnOnce` has warned of
    QSet<TEntryId> notSent_;            // triggers of which the user knows that their order wasn't sent
    QSet<TOrderId> fateless_;           // orders that the counter may or may not have accepted
};

}  // namespace trading
