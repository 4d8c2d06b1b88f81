#pragma once

#include <map>

#include "trading/auto/AutoRecords.h"

/// How much of a position the machine may still close: told by the deals alone, everybody's, in their order.
namespace trading {

enum class ECover {
    Armed,      // an opening order of the machine went out for that much
    Opened,     // a deal that opens; without a lot: somebody else's
    Unwatched,  // the lot has no stop or profit, or its spread is broken
    Sent,       // the counter has the machine's closing order for the lot,
    Ended,      //   and it ended with a rest, which is not ordered again,
    Resumed,    //   or works after all
    Closed,     // a deal that closes; without a lot: somebody else's
    Missing,    // the counter's list lacks that much, and no deal tells why
    Found,      // it has that much more: from before the program's time
};

/// One step in the life of a position. Lots are known by their opening order.
struct TCoverStep {
    ECover What;
    TOrderId Lot = TOrderId::None;
    int Quantity = 0;
};

struct TCoverLot {
    int Watched = 0;                       // a stop, profit or spread will close it
    int Closing = 0;                       // in closing orders that work
    int Left = 0;                          // nothing closes it
    int Ordered = 0;                       // still to be opened: what deals open above it isn't the machine's
    int Opened = 0, Sent = 0, Closed = 0;  // by the machine
    int Owed = 0;                          // closed before the deals that opened it were known
    int Early = 0;                         // closed by an order that was not known to be sent
    int Missing = 0;                       // what lists lack of it, and no deal tells why
    int TakenByDeals = 0;                  // others closed it while it was watched,
    int ClosedByOthers = 0;                //   or when nobody watched it any more
    bool IsWatched = true;

    int Held() const { return Watched + Closing + Left; }
};

/// The position of one account, contract and side.
struct TCover {
    std::map<TOrderId, TCoverLot> Lots;
    int Free = 0;     // the user's own
    int Missing = 0;  // what lists lack, whoever's it was

    int Total() const;
    int Closing() const;
};

/// Others close first what is free, then what stops have left, then what never had one, then watched lots,
/// the oldest first. What was taken off stays off, whatever is opened later.
void AddToCover(TCover& cover, const TCoverStep& step);

}  // namespace trading
