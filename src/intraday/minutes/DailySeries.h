#pragma once

#include "controls/chart/Series.h"

#include <memory>
#include <optional>

namespace intraday {

/// The lines that can be drawn of a code's minutes. Settings files contain their names (`LineName`).
enum class ELine {
    Last,
    Average,
    Bid,
    Ask,
    Volume,
    OpenInterest,
    Equity,
    Diff,
    Dea,
    Macd,
    Rsi1,
    Rsi2,
    Rsi3,
    Tendency,
    ShortAverage,  // "M1", over 10 minutes
    LongAverage,   // "M2", over 30 minutes
    SmoothAverage,
};

QString LineName(ELine line);

/// A line of the intraday chart: one value for each minute of its axis.
class TDailySeries : public controls::TSingleSeries {
public:
    TDailySeries(ELine line, controls::ESeriesKind kind) : TSingleSeries(kind), Line(line) {}

    const ELine Line;

    /// Ignores a single value that is more than fifteen times as large as all others: one wrong minute would
    /// make the rest look flat.
    double GetMax(int start, int count) const override;
};

/// Makes the line with this name; nullptr if there is none. Without `color`, it has its usual one.
std::unique_ptr<TDailySeries> CreateSeries(const QString& name, controls::ESeriesKind kind,
                                           controls::ESeriesKind baseKind, std::optional<QColor> color);

}  // namespace intraday
