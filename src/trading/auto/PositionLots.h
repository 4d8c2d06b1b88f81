#pragma once

#include <map>

#include "trading/auto/AutoRecords.h"

/// Calculates how much of a position may still be closed automatically. That depends on
/// everybody's deals and the automatic orders, in their order, and on what the counter's lists correct.
namespace trading {

/// What can happen to a position. Its lots are divided by the automatic orders that have opened them; see
/// `TPositionLot`.
enum class EPositionEvent {
    Armed,      // an automatic opening order for this quantity was sent
    Opened,     // an opening deal
    Unwatched,  // the lots have no stop or profit level, or their spread was given up
    Told,       // the user was told to close this many lots of a spread himself; 0: not any more
    Sent,       // the counter has an automatic closing order for the lots
    Ended,      // that order ended with a rest, which isn't ordered again
    Resumed,    // that order is working after all
    Closed,     // a closing deal
    Missing,    // the counter's list lacks lots, and no deal explains that
    Found,      // the counter's list has more lots, from before the program's start
};

/// One step in the history of a position. `Lot` is the automatic order that has opened the lots concerned;
/// None: others have caused the step.
struct TPositionEvent {
    EPositionEvent What;
    TOrderId Lot = TOrderId::None;
    int Quantity = 0;
};

/// The lots of a position that one automatic order has opened, or is to open.
struct TPositionLot {
    int Watched = 0;                       // to be closed at a stop, profit or spread level
    int Closing = 0;                       // in working closing orders
    int Left = 0;                          // still held, but not to be closed automatically
    int Told = 0;                          // of a spread: the user was told to close them himself
    int Ordered = 0;                       // still to be opened; what deals open beyond that isn't automatic
    int Opened = 0, Sent = 0, Closed = 0;  // in all, by automatic orders
    int Owed = 0;                          // closed before the deals that opened them were known
    int Early = 0;                         // closed by an order before it was known to be sent
    int Missing = 0;                       // missing in lists, without a deal that explains it
    int TakenByDeals = 0;                  // closed by others while they were watched
    int ClosedByOthers = 0;                // closed by others when they were not watched any more
    bool IsWatched = true;

    int Held() const { return Watched + Closing + Left; }
};

/// The position of one account, contract and side.
struct TPositionLots {
    std::map<TOrderId, TPositionLot> Lots;
    int Free = 0;     // opened by others, such as the user himself
    int Missing = 0;  // missing in lists, whoever opened them

    int Total() const;
    int Closing() const;
};

/// Applies a step. Deals of others first close the lots that the user was told to close himself: those in
/// `Told`, and those that a stop has left over. Then they close free lots, others that aren't watched,
/// watched ones, and last those in working closing orders; of each kind the oldest first. Watched lots that
/// others have closed are not replaced by lots that others open later.
void ApplyPositionEvent(TPositionLots& positionLots, const TPositionEvent& step);

}  // namespace trading
