#pragma once

#include <vector>

#include "datacenter/CodeHandler.h"

namespace datacenter {

/// Lets the bars of one code grow with its quotes, so that they are at any time what a new answer of the
/// server would hold. The bars are those that servers deliver (`BasePeriod`).
///
/// Volumes come from the day's total, which every quote carries, less what the bars hold of it. So it does
/// not matter whether a quote was seen before, or whether several trades came as one.
class TLiveBars {
public:
    explicit TLiveBars(const TCodeHandler& codes) : codes_(codes) {}

    /// After a load, with what the bars hold of the day's volume.
    void Start(const TDataID& base, const std::vector<TKLineBar>& bars, quint32 heldVolume,
               const TQuoteRecord& now);
    /// What loaded bars of the code hold of the newest day's volume. `asked` is the quote as it was when they
    /// were asked for: the answer holds at least that much of the day.
    quint32 HeldVolume(const TQuoteCode& code, const std::vector<TKLineBar>& bars, const TQuoteRecord& asked,
                       const TQuoteRecord& now) const;
    /// False when the quote brought nothing new. Only the newest bar changes, or one bar is added.
    bool Take(std::vector<TKLineBar>& bars, const TQuoteRecord& quote);

private:
    /// Of the trading day that the bars have reached.
    struct TDayTotals {
        foundation::TSec1900 Day = 0;
        quint32 Volume = 0;
        qint64 Amount = 0;
    };

    TKLineBar& BarOf(std::vector<TKLineBar>& bars, const TQuoteRecord& quote);

    const TCodeHandler& codes_;
    TDataID base_;
    TProductTradeTime times_;
    TDayTotals held_;
    double turnover_ = 0;  // price times volume of the newest bar
};

}  // namespace datacenter
