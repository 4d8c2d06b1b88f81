#pragma once

#include "datacenter/Records.h"

#include <span>

namespace kline {

/// The bars of a chart, oldest first. Its functions take the number of a bar counted back from the newest
/// one, which is 0; negative numbers mean the newest bar, too.
struct TChartBars {
    std::span<const datacenter::TKLineBar> Bars;
    int Decimals = 0;   // of the prices
    int TimeShift = 0;  // seconds to add to the bars' times for the time zone that the user has chosen

    int Count() const { return int(Bars.size()); }
    /// nullptr beyond the oldest bar.
    const datacenter::TKLineBar* Bar(int bar) const;
    /// Converts a scaled price.
    double Value(qint32 price) const;
    double BarClose(int bar) const;
    quint32 BarVolume(int bar) const;
    quint32 BarHold(int bar) const;
    /// In the time zone that the user has chosen; 0 beyond the oldest bar.
    quint32 BarTime(int bar) const;
    /// Whether the bar closed below its open, or at its open and below the previous close.
    bool BarFalls(int bar) const;
    /// The bar with this time (without `TimeShift`), or the next one; -1 if it is before or after all bars.
    int FindBarByTime(quint32 time) const;
    /// The newest bar that begins on this day or before, in the time zone that the user has chosen; -1 if the
    /// day is before all bars.
    int FindBarByDay(quint32 day) const;
};

/// What a chart needs from its page.
class IChartHost {
public:
    virtual ~IChartHost() = default;
    /// The bars of the main or the compared code. The chart uses them at once and doesn't keep them.
    virtual TChartBars GetBars(bool compared) const = 0;
    /// Requests older bars, and returns how many will come; 0 if there are none.
    virtual int RequestMoreBars(int count) = 0;
    /// The user has added, changed or removed the projected bar (`TPractice::Bar`).
    virtual void ProjectedBarChanged() = 0;
};

}  // namespace kline
