#include "quotetable/model/SortRows.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "datacenter/FieldTable.h"
#include "platform/Gbk.h"
#include "quotetable/model/TitleLayout.h"

namespace quotetable {

namespace {

const QString NoValue = QStringLiteral("--");

template <typename TValue>
struct TSortKey {
    bool HasValue;
    TValue Value;
};

/// A text from a file, and its number if it is one.
TOwnCell FileCell(const QString& text) {
    bool isNumber = false;
    const double number = QString(text).remove(u'%').toDouble(&isNumber);
    return {isNumber ? std::optional(number) : std::nullopt, text};
}

/// Rows without a value come last in both directions.
template <typename TKeyOf>
void SortByKey(std::span<TPriceCode> rows, ESortDirection direction, TKeyOf keyOf) {
    using TKeyed = std::pair<decltype(keyOf(rows[0]).Value), TPriceCode>;
    std::vector<TKeyed> keyed;
    std::vector<TPriceCode> without;
    keyed.reserve(rows.size());
    for (TPriceCode& row : rows) {
        if (auto key = keyOf(row); key.HasValue)
            keyed.emplace_back(std::move(key.Value), std::move(row));
        else
            without.push_back(std::move(row));
    }
    const bool ascending = direction == ESortDirection::Ascending;
    std::stable_sort(keyed.begin(), keyed.end(), [ascending](const TKeyed& a, const TKeyed& b) {
        return ascending ? a.first < b.first : b.first < a.first;
    });
    const auto end = std::transform(keyed.begin(), keyed.end(), rows.begin(),
                                    [](TKeyed& item) { return std::move(item.second); });
    std::move(without.begin(), without.end(), end);
}

}  // namespace

void SortRowsByColumn(TPriceCodes& rows, int column, ESortDirection direction, const TDataFacade& data,
                      const std::function<TOwnCell(const TPriceCode&)>& cellOf) {
    const datacenter::TQuotePrices& prices = data.Prices();
    if (IsNumericColumn(column) && !cellOf) {
        SortByKey(std::span(rows), direction, [&](const TPriceCode& row) {
            const double value = prices.GetFieldValue(row.Code, ValueField(column));
            const bool hasValue = !std::isnan(value) && prices.GetFieldText(row.Code, column).Text != NoValue;
            return TSortKey<double>{hasValue, value};
        });
        return;
    }
    // Notes and texts from a file may be numbers. Those are sorted by value, and not mixed with other texts.
    if (cellOf || datacenter::GetFieldForm(column) == datacenter::EFieldForm::None) {
        using TKey = std::pair<double, QByteArray>;
        constexpr double noNumber = std::numeric_limits<double>::lowest();
        SortByKey(std::span(rows), direction, [&](const TPriceCode& row) {
            const TOwnCell cell = cellOf ? cellOf(row) : FileCell(prices.GetFieldText(row.Code, column).Text);
            const bool isEmpty = std::ranges::all_of(cell.Text, [](QChar c) { return c == u'-'; });
            return TSortKey<TKey>{!isEmpty, {cell.Number.value_or(noNumber), platform::ToGbk(cell.Text)}};
        });
        return;
    }
    SortByKey(std::span(rows), direction, [&](const TPriceCode& row) {
        const QString text = prices.GetFieldText(row.Code, column).Text;
        return TSortKey<QByteArray>{text != NoValue, platform::ToGbk(text)};
    });
}

}  // namespace quotetable
