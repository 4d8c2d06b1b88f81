#pragma once

#include <span>
#include <vector>

/// What a spread has come to. It is never kept: its legs tell it anew each time.
namespace trading {

/// One leg, in lots.
struct TSpreadLeg {
    int Amount = 1;          // as it was armed
    bool IsSent = false;     // its opening order went out,
    bool MayOpen = false;    //   or will, and may still deal
    int Opened = 0;          // dealt by it
    int Held = 0;            // of these, what no deal has closed
    int Missing = 0;         // of these, what the counter doesn't list
    bool IsClosing = false;  // a closing order went out
    bool IsUnsure = false;   // nobody knows yet what has become of one of its orders
};

enum class ESpreadState {
    Waiting,
    Opening,
    Hedged,
    Lopsided,  // a leg has more than the others balance
    Closing,
    Ended,
};

struct TSpreadState {
    ESpreadState What = ESpreadState::Waiting;
    std::vector<int> Loose;  // lots of each leg beyond whole sets; while it closes, all that it holds
    bool IsUnsure = false;
    bool IsMissing = false;   // the counter doesn't list a leg that nobody has closed
    bool IsClosable = false;  // what it holds is closed at its closing value, or already at any
};

TSpreadState ReadSpread(std::span<const TSpreadLeg> legs);

}  // namespace trading
