#include "trading/auto/SpreadState.h"

#include <algorithm>
#include <limits>

namespace trading {

TSpreadState ReadSpread(std::span<const TSpreadLeg> legs) {
    const auto any = [legs](const auto& what) { return std::ranges::any_of(legs, what); };
    const bool isClosing = any(&TSpreadLeg::IsClosing), mayOpen = any(&TSpreadLeg::MayOpen);
    const bool isHeld = any([](const TSpreadLeg& leg) { return leg.Held > 0; });

    // A set has one lot of the smallest legs, and two of a leg with twice their amount.
    const int unit = std::ranges::min(legs, {}, &TSpreadLeg::Amount).Amount;
    const auto perSet = [unit](const TSpreadLeg& leg) { return std::max(leg.Amount / std::max(unit, 1), 1); };
    int sets = std::numeric_limits<int>::max();
    for (const TSpreadLeg& leg : legs)
        sets = std::min(sets, isClosing ? 0 : leg.Held / perSet(leg));

    TSpreadState state;
    for (const TSpreadLeg& leg : legs)
        state.Loose.push_back(leg.Held - sets * perSet(leg));
    const bool isLoose = std::ranges::any_of(state.Loose, [](int lots) { return lots > 0; });
    state.IsUnsure = any(&TSpreadLeg::IsUnsure);
    state.IsMissing = any([](const TSpreadLeg& leg) { return leg.Missing > 0; });
    state.IsClosable =
        isClosing || (!state.IsMissing && !any([](const TSpreadLeg& leg) { return leg.Opened == 0; }));
    state.What = !any(&TSpreadLeg::IsSent) ? ESpreadState::Waiting
                 : !isHeld && !mayOpen     ? ESpreadState::Ended
                 : isClosing               ? ESpreadState::Closing
                 : isLoose                 ? ESpreadState::Lopsided
                 : mayOpen                 ? ESpreadState::Opening
                                           : ESpreadState::Hedged;
    return state;
}

}  // namespace trading
