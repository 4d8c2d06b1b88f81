#include "quotetable/model/SortRows.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "datacenter/FieldTable.h"
#include "platform/Gbk.h"

namespace quotetable {

namespace {

const QString NoValue = QStringLiteral("--");

template <typename TValue>
struct TSortKey {
    bool HasValue;
    TValue Value;
};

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
                      const TCodeMemoBook* notes, const TCalcFormula* formula) {
    const datacenter::TQuotePrices& prices = data.Prices();
    if (formula) {
        SortByKey(std::span(rows), direction, [&](const TPriceCode& row) {
            const std::optional<double> value = formula->Evaluate(row.Code, prices).Value;
            return TSortKey<double>{value.has_value(), value.value_or(0)};
        });
        return;
    }
    if (IsNumericColumn(column)) {
        SortByKey(std::span(rows), direction, [&](const TPriceCode& row) {
            const double value = prices.GetFieldValue(row.Code, column);
            const bool hasValue = !std::isnan(value) && prices.GetFieldText(row.Code, column).Text != NoValue;
            return TSortKey<double>{hasValue, value};
        });
        return;
    }
    // Texts from a file may be numbers. Those are sorted by value, and not mixed with other texts.
    if (datacenter::GetFieldForm(column) == datacenter::EFieldForm::None && MemoColumnSlot(column) < 0) {
        using TKey = std::pair<double, QByteArray>;
        constexpr double noNumber = std::numeric_limits<double>::lowest();
        SortByKey(std::span(rows), direction, [&](const TPriceCode& row) {
            const QString text = prices.GetFieldText(row.Code, column).Text;
            bool isNumber = false;
            const double number = QString(text).remove(u'%').toDouble(&isNumber);
            return TSortKey<TKey>{text != NoValue, {isNumber ? number : noNumber, platform::ToGbk(text)}};
        });
        return;
    }
    const bool isNote = notes && MemoColumnSlot(column) >= 0;
    SortByKey(std::span(rows), direction, [&](const TPriceCode& row) {
        const QString text =
            isNote ? notes->GetNoteText(row, column) : prices.GetFieldText(row.Code, column).Text;
        return TSortKey<QByteArray>{!text.isEmpty() && text != NoValue, platform::ToGbk(text)};
    });
}

}  // namespace quotetable
