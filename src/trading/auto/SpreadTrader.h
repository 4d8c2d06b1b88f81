#pragma once

#include <map>
#include <set>

#include "trading/auto/AutoPort.h"
#include "trading/auto/AutoTables.h"

namespace trading {

/// Opens and closes spreads as a whole: no order is sent before all legs can be traded, and messages to the
/// user describe all legs. Legs are opened one after the other and closed all at once, each at its last price
/// at that moment.
class TSpreadTrader {
public:
    TSpreadTrader(IAutoPort& port, TAutoTables& tables) : port_(port), tables_(tables) {}

    /// To be called when the opening threshold is reached; `why` describes that.
    void Open(TEntryId spread, const QString& why);
    /// To be called when the closing threshold is reached.
    void Close(TEntryId spread, const QString& why);
    /// Sends what had to wait, such as the next leg. To be called when the price of a leg has changed.
    void Advance(TEntryId spread);
    /// To be called when a report or a list has changed the order.
    void OrderChanged(TOrderId order);
    /// To be called once a second.
    void Tick();

private:
    /// What the user would have to do himself.
    struct TDuty {
        std::vector<int> Close = {};      // lots to close, for each leg
        bool IsLeft = false;              // some of these lots will not be closed automatically
        std::set<TOrderId> Orders = {};   // working orders, which he has to cancel first
        std::set<TOrderId> Useless = {};  // of `Orders`: opening orders that would only add lots
        bool IsNone() const;
    };
    /// Data of a spread whose first order was sent. The spread's state is not stored here, but read from its
    /// legs.
    struct TRun {
        QString Why;                      // what triggered its latest orders
        std::vector<qint64> NotBefore;    // for each leg, after an order that could not be sent
        std::vector<qint64> CancelledAt;  // for each opening order
        qint64 GiveUpAt = 0;              // when the next leg is given up; 0: it wasn't tried yet
        qint64 ClosingAt = 0;             // when the closing began; 0: it didn't
        qint64 BlockedSince = 0, BlockedAt = 0;
        bool IsBlockTold = false, IsUnsentTold = false, IsMissingTold = false;
        qint64 DutySince = 0;
        std::vector<int> LotsSeen;  // that the user has to close, when they were last counted
        TDuty Told;
    };

    TRun& RunOf(TEntryId spread);
    /// Why the leg can't be bought or sold now; empty if it can.
    QString FindObstacle(const TAutoOrderRecord& leg, EBuySell side) const;
    int CountToClose(TEntryId spread, size_t leg) const;
    /// Whether closing orders of others take up lots of the leg.
    bool IsBound(TEntryId spread, size_t leg) const;
    QString FindObstacle(TEntryId spread, bool isOpening) const;
    void TellObstacle(TEntryId spread, const QString& obstacle, const QString& why);

    void SendNextOpening(TEntryId spread);
    void SendOpening(TEntryId spread, int leg);
    void TakeOpeningAnswer(TOrderId order, const TTradeAnswer& answer);
    /// Cancels what is left of the opening orders. False while one of them is still working.
    bool CancelOpenings(TEntryId spread);
    void SendClosings(TEntryId spread);
    void TakeClosingAnswer(TOrderId order, const TTradeAnswer& answer);
    void OrderEnded(TOrderId order);
    /// Ends a spread that can't be completed any more, and warns the user.
    void GiveUp(TEntryId spread, const QString& what);

    TDuty FindDuty(TEntryId spread, std::span<const TSpreadLeg> legs) const;
    /// Whether the user has to be told of `duty` if he knows `told`.
    bool HasToBeTold(const TDuty& duty, const TDuty& told) const;
    void TellDuty(TEntryId spread);
    void TellMissing(TEntryId spread, const TSpreadState& state);
    /// Warns the user with this sentence, followed by all legs and what he has to do.
    void Warn(TEntryId spread, const QString& what);
    QString Name(TEntryId spread) const;

    IAutoPort& port_;
    TAutoTables& tables_;
    std::map<TEntryId, TRun> runs_;
    QSet<TOrderId> fateless_;  // orders that the counter may or may not have accepted
};

}  // namespace trading
