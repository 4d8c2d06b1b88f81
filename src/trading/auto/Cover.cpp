#include "trading/auto/Cover.h"

#include <algorithm>
#include <utility>

namespace trading {

namespace {

/// Moves up to so much out of `from`; the answer is how much.
int Take(int& from, int quantity) {
    const int taken = std::clamp(quantity, 0, from);
    from -= taken;
    return taken;
}

/// Takes a deal or loss that no order of the machine explains. The answer is what went off watched lots.
int TakeOff(TCover& cover, int quantity, bool isDeal) {
    const auto takeFrom = [&](int TCoverLot::*part) {
        int taken = 0;
        for (auto& [id, lot] : cover.Lots) {
            const int off = Take(lot.*part, quantity - taken);
            if (!isDeal) lot.Missing += off;
            if (!isDeal && part == &TCoverLot::Watched) lot.TakenByLists += off;
            taken += off;
        }
        quantity -= taken;
        return taken;
    };
    quantity -= Take(cover.Free, quantity);
    takeFrom(&TCoverLot::Left);
    const int watched = takeFrom(&TCoverLot::Watched);
    if (isDeal) takeFrom(&TCoverLot::Closing);
    if (isDeal) takeFrom(&TCoverLot::Missing);  // this is the deal that told nobody why
    return watched;
}

}  // namespace

void AddToCover(TCover& cover, const TCoverStep& step) {
    const auto& [what, id, quantity] = step;
    if (id == TOrderId::None) {
        if (what == ECover::Opened || what == ECover::Found)
            cover.Free += quantity;
        else if (what == ECover::Closed)
            cover.TakenByDeals += TakeOff(cover, quantity, true);
        else if (what == ECover::Missing) {
            cover.Missing += quantity;
            cover.TakenByLists += TakeOff(cover, quantity, false);
        }
        return;
    }
    TCoverLot& lot = cover.Lots[id];
    switch (what) {
        case ECover::Armed:
            lot.Ordered = quantity;
            break;
        case ECover::Opened: {
            const int own = Take(lot.Ordered, quantity);
            lot.Opened += own;
            (lot.IsWatched ? lot.Watched : lot.Left) += own - Take(lot.Owed, own);
            cover.Free += quantity - own;
            break;
        }
        case ECover::Unwatched:
            lot.IsWatched = false;
            lot.Left += std::exchange(lot.Watched, 0);
            break;
        case ECover::Sent:
            lot.Sent += quantity;
            lot.Closing += Take(lot.Watched, quantity - Take(lot.Early, quantity));
            break;
        case ECover::Ended:
            lot.Left += Take(lot.Closing, quantity);
            break;
        case ECover::Closed: {
            // What is more than was sent so far belongs to an order whose answer is still to come: it goes
            // out for what is watched.
            const int ended = std::max(lot.Sent - lot.Closed - lot.Closing, 0);
            lot.Closed += quantity;
            int rest = quantity - Take(lot.Closing, quantity);
            rest -= Take(lot.Left, std::min(rest, ended));
            const int early = Take(lot.Watched, rest);
            lot.Early += early;
            rest -= early;
            const int owed = std::clamp(lot.Closed - lot.Opened - lot.Owed, 0, rest);
            lot.Owed += owed;
            rest -= owed;
            // Others had closed the lot: this was another's place.
            cover.TakenByDeals += TakeOff(cover, rest, true);
            break;
        }
        default:
            break;
    }
}

int TCover::Total() const {
    int total = Free;
    for (const auto& [id, lot] : Lots)
        total += lot.Held();
    return total;
}

int TCover::Closing() const {
    int closing = 0;
    for (const auto& [id, lot] : Lots)
        closing += lot.Closing;
    return closing;
}

}  // namespace trading
