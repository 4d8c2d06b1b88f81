#pragma once

#include "datacenter/Records.h"

#include <span>

namespace kline {

/// The bars behind a chart as its page keeps them, oldest first. Questions count back from the newest bar: 0
/// is the newest one, and so is every negative number.
struct TChartBars {
    std::span<const datacenter::TKLineBar> Bars;
    int Decimals = 0;   // of the prices
    int TimeShift = 0;  // seconds from the bars' clock to the clock that the user wants to see

    int Count() const { return int(Bars.size()); }
    /// nullptr beyond the oldest bar.
    const datacenter::TKLineBar* Bar(int bar) const;
    /// Of a scaled price.
    double Value(qint32 price) const;
    double BarClose(int bar) const;
    quint32 BarVolume(int bar) const;
    quint32 BarHold(int bar) const;
    /// As the user wants to see it; 0 beyond the oldest bar.
    quint32 BarTime(int bar) const;
    /// Below its open, or at its open and below the close of the bar before.
    bool BarFalls(int bar) const;
    /// The bar of that time on the bars' clock, or the next one after it; -1 outside all bars.
    int FindBarByTime(quint32 time) const;
};

/// What a chart asks of the page that it stands on.
class IChartHost {
public:
    virtual ~IChartHost() = default;
    /// Of the main or of the compared code. The chart uses them at once and keeps none.
    virtual TChartBars GetBars(bool compared) const = 0;
    /// Fetches older bars; the answer is how many will come, 0 when there are none.
    virtual int RequestMoreBars(int count) = 0;
    /// The bar that the user projects into the future was moved, added or taken away.
    virtual void ProjectedBarChanged() = 0;
};

}  // namespace kline
