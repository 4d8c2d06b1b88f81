#include "quotetable/model/ColumnCategories.h"

#include <array>

#include "quotetable/model/PriceTexts.h"

namespace quotetable {

int ColumnCategory(int column) {
    struct TRange {
        int Last;
        int Category;
    };
    constexpr std::array<TRange, 17> ranges{{{0, -1},
                                             {17, 0},
                                             {33, 2},
                                             {38, 0},
                                             {47, 1},
                                             {48, 0},
                                             {51, 1},
                                             {59, 4},
                                             {82, 3},
                                             {84, 4},
                                             {85, 1},
                                             {93, -1},
                                             {173, 5},
                                             {174, 0},
                                             {194, 5},
                                             {199, -1},
                                             {200, 0}}};
    for (const TRange& range : ranges)
        if (column <= range.Last) return range.Category;
    return -1;
}

QString ColumnCategoryName(int category) {
    constexpr std::array names{cTitleBase, cTitleExt, cTitleDeep, cTitleFinance, cTitleTrade, cTitleFixed};
    return PriceText(names.at(size_t(category)));
}

}  // namespace quotetable
