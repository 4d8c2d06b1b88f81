#include "trading/auto/Cover.h"

#include <algorithm>
#include <optional>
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
void TakeOff(TCover& cover, const int all, bool isDeal) {
    int quantity = all;
    const auto takeFrom = [&](int TCoverLot::*part, int TCoverLot::*taken,
                              std::optional<bool> ofWatched = {}) {
        for (auto& [id, lot] : cover.Lots) {
            if (ofWatched && lot.IsWatched != *ofWatched) continue;
            const int off = Take(lot.*part, quantity);
            lot.*taken += off;
            quantity -= off;
        }
    };
    quantity -= Take(cover.Free, quantity);
    int TCoverLot::*const left = isDeal ? &TCoverLot::ClosedByOthers : &TCoverLot::Missing;
    takeFrom(&TCoverLot::Left, left, true);
    takeFrom(&TCoverLot::Left, left, false);
    takeFrom(&TCoverLot::Watched, isDeal ? &TCoverLot::TakenByDeals : &TCoverLot::Missing);
    if (!isDeal) {
        cover.Missing += all - quantity;
        return;
    }
    takeFrom(&TCoverLot::Closing, left);
    // The deal may have closed lots that were missing in lists before.
    const int unexplained = quantity;
    takeFrom(&TCoverLot::Missing, left);
    cover.Missing -= unexplained - quantity;
}

}  // namespace

void AddToCover(TCover& cover, const TCoverStep& step) {
    const auto& [what, id, quantity] = step;
    if (id == TOrderId::None) {
        if (what == ECover::Opened || what == ECover::Found)
            cover.Free += quantity;
        else if (what == ECover::Closed)
            TakeOff(cover, quantity, true);
        else if (what == ECover::Missing)
            TakeOff(cover, quantity, false);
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
        case ECover::Resumed:
            lot.Closing += Take(lot.Left, quantity);
            break;
        case ECover::Closed: {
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
            TakeOff(cover, rest, true);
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
