#pragma once

#include <QString>

#include <array>
#include <span>

#include "quotetable/model/TitleLayout.h"

namespace quotetable {

/// The methods of the totals row, with their numbers in files.
enum class ETotalMethod : int {
    None = -1,
    Sum = 0,
    Average = 1,  // without values of 0, which usually mean that there is none; the caller leaves them out
    Max = 2,
    Min = 3,
    Average2 = 4,  // values of 0 count as well
};
constexpr int TotalMethodCount = 5;

/// The name in files, like "SUM".
QString TotalMethodName(ETotalMethod method);
/// The name for the user, like "总和".
QString TotalMethodCaption(ETotalMethod method);
/// 0 if there are no values.
double CalculateTotal(ETotalMethod method, std::span<const double> values);

/// Which total each column shows (DataTotalOption.conf).
struct TColumnTotals {
    std::array<ETotalMethod, ColumnCount> Methods;      // shown now
    std::array<ETotalMethod, ColumnCount> LastMethods;  // chosen last; None: the column takes no total

    TColumnTotals();
    /// A column whose text in `captions` is empty has no total.
    void Load(const QString& file, std::span<const QString> captions);
    bool Save(const QString& file, std::span<const QString> captions, QString* error = nullptr) const;
};

}  // namespace quotetable
