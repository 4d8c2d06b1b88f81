#pragma once

#include <map>
#include <set>

#include "trading/auto/AutoSender.h"

namespace trading {

/// Opens and closes spreads, each as one thing: nothing goes out before all legs can be traded, and the user
/// hears of all legs together. Legs are opened one after the other and closed at once, each at the last price
/// of its own moment.
class TSpreadTrader {
public:
    TSpreadTrader(IAutoPort& port, TAutoTables& tables) : port_(port), tables_(tables) {}

    /// Its opening value is reached; `why` says so.
    void Open(TEntryId spread, const QString& why);
    /// Its closing value is reached.
    void Close(TEntryId spread, const QString& why);
    /// A leg's price has moved: what waited for one may go.
    void Advance(TEntryId spread);
    /// After a report or a list.
    void OrderChanged(TOrderId order);
    /// Once a second.
    void Tick();

private:
    /// What the user would have to do.
    struct TDuty {
        std::vector<int> Close = {};      // lots of each leg,
        bool IsLeft = false;              //   and some of them nobody else closes
        std::set<TOrderId> Orders = {};   // that still work: he must cancel them first
        std::set<TOrderId> Useless = {};  // of these, what would only bring more
        bool IsNone() const;
    };
    /// A spread whose first order has gone out. Its state is not among this: the legs tell it.
    struct TRun {
        QString Why;                      // what fired it last
        std::vector<qint64> NotBefore;    // of each leg, after an order that never left
        std::vector<qint64> CancelledAt;  // of each opening order
        qint64 GiveUpAt = 0;              // when the next leg is tried no more; 0: it was not tried yet
        qint64 ClosingAt = 0;             // when the machine decided to close it
        qint64 BlockedSince = 0, BlockedAt = 0;
        bool IsBlockTold = false, IsUnsentTold = false, IsMissingTold = false;
        qint64 DutySince = 0;
        TDuty Told;
    };

    TRun& RunOf(TEntryId spread);
    /// Why the leg can't be bought or sold now; empty when it can.
    QString FindObstacle(const TAutoOrderRecord& leg, EBuySell side) const;
    int CountToClose(TEntryId spread, size_t leg) const;
    /// Orders of the user's are for its lots.
    bool IsBound(TEntryId spread, size_t leg) const;
    QString FindObstacle(TEntryId spread, bool isOpening) const;
    void TellObstacle(TEntryId spread, const QString& obstacle, const QString& why);

    void SendNextOpening(TEntryId spread);
    void SendOpening(TEntryId spread, int leg);
    void TakeOpeningAnswer(TOrderId order, const TTradeAnswer& answer);
    /// What is left of its opening orders; false while one of them still works.
    bool CancelOpenings(TEntryId spread);
    void SendClosings(TEntryId spread);
    void TakeClosingAnswer(TOrderId order, const TTradeAnswer& answer);
    void OrderEnded(TOrderId order);
    /// No whole spread will come of it any more.
    void GiveUp(TEntryId spread, const QString& what);

    TDuty FindDuty(TEntryId spread, std::span<const TSpreadLeg> legs) const;
    /// Whether somebody who knows the other one must hear of it.
    bool IsNews(const TDuty& duty, const TDuty& told) const;
    void TellDuty(TEntryId spread);
    void TellMissing(TEntryId spread, const TSpreadState& state);
    /// With all legs below the sentence, and what is to be done.
    void Warn(TEntryId spread, const QString& what);
    QString Name(TEntryId spread) const;

    IAutoPort& port_;
    TAutoTables& tables_;
    std::map<TEntryId, TRun> runs_;
    QSet<TOrderId> fateless_;  // nobody knew whether the counter took it
};

}  // namespace trading
