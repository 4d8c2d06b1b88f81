#include "trading/auto/PositionLots.h"

#include <algorithm>
#include <utility>

namespace trading {

namespace {

/// Moves at most `quantity` out of `from`, and returns how much.
int Take(int& from, int quantity) {
    const int taken = std::clamp(quantity, 0, from);
    from -= taken;
    return taken;
}

/// Takes off a deal or a loss that no automatic order explains.
void TakeOff(TPositionLots& positionLots, const int all, bool isDeal) {
    int quantity = all;
    const auto takeFrom = [&](int TPositionLot::*part, int TPositionLot::*taken, bool isOnlyTold = false) {
        for (auto& [id, lot] : positionLots.Lots) {
            const int told = lot.IsWatched ? std::max(lot.Told, lot.Left) : lot.Told;
            const int off = Take(lot.*part, isOnlyTold ? std::min(quantity, told) : quantity);
            Take(lot.Told, off);
            lot.*taken += off;
            quantity -= off;
        }
    };
    if (!isDeal) quantity -= Take(positionLots.Free, quantity);
    int TPositionLot::*const left = isDeal ? &TPositionLot::ClosedByOthers : &TPositionLot::Missing;
    int TPositionLot::*const watched = isDeal ? &TPositionLot::TakenByDeals : &TPositionLot::Missing;
    takeFrom(&TPositionLot::Left, left, true);
    if (isDeal) takeFrom(&TPositionLot::Watched, watched, true);
    quantity -= Take(positionLots.Free, quantity);
    takeFrom(&TPositionLot::Left, left);
    takeFrom(&TPositionLot::Watched, watched);
    if (!isDeal) {
        positionLots.Missing += all - quantity;
        return;
    }
    takeFrom(&TPositionLot::Closing, left);
    // The deal may have closed lots that were missing in lists before.
    const int unexplained = quantity;
    takeFrom(&TPositionLot::Missing, left);
    positionLots.Missing -= unexplained - quantity;
}

}  // namespace

void ApplyPositionEvent(TPositionLots& positionLots, const TPositionEvent& step) {
    const auto& [what, id, quantity] = step;
    if (id == TOrderId::None) {
        if (what == EPositionEvent::Opened || what == EPositionEvent::Found)
            positionLots.Free += quantity;
        else if (what == EPositionEvent::Closed)
            TakeOff(positionLots, quantity, true);
        else if (what == EPositionEvent::Missing)
            TakeOff(positionLots, quantity, false);
        return;
    }
    TPositionLot& lot = positionLots.Lots[id];
    switch (what) {
        case EPositionEvent::Armed:
            lot.Ordered = quantity;
            break;
        case EPositionEvent::Opened: {
            const int own = Take(lot.Ordered, quantity);
            lot.Opened += own;
            (lot.IsWatched ? lot.Watched : lot.Left) += own - Take(lot.Owed, own);
            positionLots.Free += quantity - own;
            break;
        }
        case EPositionEvent::Unwatched:
            lot.IsWatched = false;
            lot.Left += std::exchange(lot.Watched, 0);
            break;
        case EPositionEvent::Told:
            lot.Told = quantity;
            break;
        case EPositionEvent::Sent:
            lot.Sent += quantity;
            lot.Closing += Take(lot.Watched, quantity - Take(lot.Early, quantity));
            break;
        case EPositionEvent::Ended:
            lot.Left += Take(lot.Closing, quantity);
            break;
        case EPositionEvent::Resumed:
            lot.Closing += Take(lot.Left, quantity);
            break;
        case EPositionEvent::Closed: {
            // Deals beyond the closing orders known so far belong to one whose answer is still to come. It
            // was sent for watched lots.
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
            // If others had closed these lots before, the deal has closed some of theirs instead.
            TakeOff(positionLots, rest, true);
            break;
        }
        default:
            break;
    }
}

int TPositionLots::Total() const {
    int total = Free;
    for (const auto& [id, lot] : Lots)
        total += lot.Held();
    return total;
}

int TPositionLots::Closing() const {
    int closing = 0;
    for (const auto& [id, lot] : Lots)
        closing += lot.Closing;
    return closing;
}

}  // namespace trading
