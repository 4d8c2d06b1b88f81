#pragma once

#include <QMap>

#include "trading/auto/AutoPort.h"
#include "trading/auto/AutoTables.h"

namespace trading {

/// Triggers whose price has come, but that can't order, or not all of their lots. They are given up, or go on
/// waiting. The user is told either.
///
/// A trigger that closes orders only lots that no other closing order is for. When such an order is
/// cancelled, the trigger orders these lots as well. The program learns only from the counter's lists of an
/// order that the user has just placed, so the counter may have to refuse the trigger's order first.
class TUnsentTriggers {
public:
    TUnsentTriggers(IAutoPort& port, TAutoTables& tables) : port_(port), tables_(tables) {}

    /// How many lots the entry can order at its price, which `why` names. The full quantity if it doesn't
    /// close lots, or if their number is unknown. 0: the trigger waits for the end of other closing orders,
    /// or was given up, as its position is closed.
    int CountToOrder(TEntryId entry, const QString& why);
    /// Ends a trigger, and warns the user.
    void GiveUp(TEntryId trigger, const QString& why);

    /// Whether the user was told that the trigger has to wait. False when it is called again.
    bool TakeTold(TEntryId trigger);
    /// To be called when the counter may have accepted the order. If that is for fewer lots than armed, the
    /// trigger waits for those that other orders take up. Returns a sentence for the user; empty: it has
    /// ordered all lots.
    QString KeepRest(TOrderId order);
    /// To be called when an order of a trigger was cancelled. The trigger doesn't order these lots again
    /// while it waits for others.
    void NoteCancelled(TOrderId order);
    /// To be called when the counter has refused the order of a trigger that closes. The next list shows
    /// whether other orders take up the lots. If not, the trigger is given up with this warning. False if the
    /// order is another one.
    bool TakeRefusal(TOrderId order, const QString& warning);

    /// To be called once a second, after the prices were checked.
    void Tick();

private:
    /// A trigger that waits at its price.
    struct TWait {
        qint64 Since = 0, At = 0;  // when it first and last had to wait
        int Cancelled = 0;         // lots of its own orders that were cancelled since
        QDate ToldOn = {};         // the trading day on which the user was told
    };
    struct TRefused {
        qint64 At;
        QString Warning;
    };

    bool IsWaiting(const TWait& wait) const;
    /// Notes that the trigger has to wait. If it didn't yet, what was opened after `since` isn't meant.
    TWait& Wait(TEntryId trigger, qint64 since);
    /// Lets the trigger wait, and tells the user if that has lasted some seconds.
    void HoldBack(TEntryId trigger, const QString& why);
    void CheckRefused();
    /// Warns the user of triggers that would close a later position.
    void TellStray();

    IAutoPort& port_;
    TAutoTables& tables_;
    QMap<TEntryId, TWait> waits_;
    QMap<TOrderId, TRefused> refused_;
    qint64 askedAt_ = 0;  // when a waiting trigger last needed the counter's lists
};

}  // namespace trading
