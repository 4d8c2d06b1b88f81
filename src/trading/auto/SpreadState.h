#pragma once

#include <span>
#include <vector>

/// The state of a spread. It is never stored, but computed from the legs each time.
namespace trading {

/// One leg of a spread; numbers in lots.
struct TSpreadLeg {
    int Amount = 1;          // as it was armed
    bool IsSent = false;     // its opening order was sent
    bool MayOpen = false;    // its opening order may still be dealt, or is still to be sent
    int Opened = 0;          // dealt by its opening order
    int Held = 0;            // of `Opened`: not closed by any deal
    int Missing = 0;         // of `Held`: missing in the counter's list
    bool IsClosing = false;  // a closing order was sent
    bool IsUnsure = false;   // the fate of one of its orders is still unknown
};

enum class ESpreadState {
    Waiting,
    Opening,
    Hedged,
    Lopsided,  // a leg has more lots than the others balance
    Closing,
    Ended,
};

struct TSpreadState {
    ESpreadState What = ESpreadState::Waiting;
    std::vector<int> Loose;  // lots of each leg beyond whole sets; all its lots while the spread is closed
    bool IsUnsure = false;
    bool IsMissing = false;   // the counter doesn't list lots that nobody has closed
    bool IsClosable = false;  // its lots are closed at the closing threshold, or are being closed already
};

TSpreadState ReadSpread(std::span<const TSpreadLeg> legs);

}  // namespace trading
