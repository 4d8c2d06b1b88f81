#pragma once

#include <QString>

#include <array>
#include <span>

#include "quotetable/model/TitleLayout.h"

namespace quotetable {

/// Methods of the totals row; the numbers stand in files.
enum class ETotalMethod : int {
    None = -1,
    Sum = 0,
    Average = 1,  // `values` without those of 0, which stand for none
    Max = 2,
    Min = 3,
    Average2 = 4,
};
constexpr int TotalMethodCount = 5;

/// "SUM", as files name it.
QString TotalMethodName(ETotalMethod method);
/// "总和", as users see it.
QString TotalMethodCaption(ETotalMethod method);
/// 0 without values.
double CalculateTotal(ETotalMethod method, std::span<const double> values);

/// Which total each column shows (DataTotalOption.conf).
struct TColumnTotals {
    std::array<ETotalMethod, ColumnCount> Methods;      // shown now
    std::array<ETotalMethod, ColumnCount> LastMethods;  // chosen last; None: the column takes no total

    TColumnTotals();
    /// `captions` as in TextToTitleLayout: a column without one has no total.
    void Load(const QString& file, std::span<const QString> captions);
    bool Save(const QString& file, std::span<const QString> captions, QString* error = nullptr) const;
};

}  // namespace quotetable
