#include "quotetable/SortRows.h"

#include <algorithm>
#include <cmath>

#include "platform/Gbk.h"

namespace quotetable {

namespace {

template <typename TKeyOf>
void SortByKey(std::span<TPriceCode> rows, ESortDirection direction, TKeyOf keyOf) {
    struct TKeyed {
        decltype(keyOf(rows[0])) Key;
        TPriceCode Code;
    };
    std::vector<TKeyed> keyed;
    keyed.reserve(rows.size());
    for (TPriceCode& row : rows) {
        auto key = keyOf(row);
        keyed.push_back({std::move(key), std::move(row)});
    }
    const bool ascending = direction == ESortDirection::Ascending;
    std::stable_sort(keyed.begin(), keyed.end(), [ascending](const TKeyed& a, const TKeyed& b) {
        return ascending ? a.Key < b.Key : b.Key < a.Key;
    });
    std::transform(keyed.begin(), keyed.end(), rows.begin(),
                   [](TKeyed& item) { return std::move(item.Code); });
}

}  // namespace

void SortRowsByColumn(TPriceCodes& rows, int first, int last, int column, ESortDirection direction,
                      const TDataFacade& data, const TCodeMemoBook* notes) {
    first = std::max(first, 0);
    last = std::min(last, static_cast<int>(rows.size()) - 1);
    if (first >= last) return;
    const std::span<TPriceCode> range(rows.data() + first, last - first + 1);
    if (IsNumericColumn(column)) {
        SortByKey(range, direction, [&](const TPriceCode& row) {
            const double value = data.Prices().GetFieldValue(row.Code, column);
            return std::isnan(value) ? 0.0 : value;
        });
    } else {
        const bool isNote = notes && MemoColumnSlot(column) >= 0;
        SortByKey(range, direction, [&](const TPriceCode& row) {
            return platform::ToGbk(isNote ? notes->GetNoteText(row, column)
                                          : data.Prices().GetFieldText(row.Code, column).Text);
        });
    }
}

}  // namespace quotetable
