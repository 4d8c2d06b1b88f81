#include "quotetable/ShownCodes.h"

namespace quotetable {

void TShownCodes::Clear() {
    codes_.clear();
    changed_.clear();
}

}  // namespace quotetable
