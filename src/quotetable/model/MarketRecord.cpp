#include "quotetable/model/MarketRecord.h"

#include <algorithm>

namespace quotetable {

int TGridStore::CurrentModeIndex() const {
    return std::max(FindTitleMode(TitleModeName, TitleModes), 0);
}

TTitleLayout& TGridStore::CurrentLayout() {
    if (TitleModes.empty()) {
        TitleModes.push_back({TitleModeName, {}});
        NormalizeTitleLayout(TitleModes.front().Layout);
    }
    return TitleModes[CurrentModeIndex()].Layout;
}

}  // namespace quotetable
