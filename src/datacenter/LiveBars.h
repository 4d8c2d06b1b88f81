#pragma once

#include <vector>

#include "datacenter/CodeHandler.h"

namespace datacenter {

/// Extends the bars of one code with its quotes, so that they always equal what the server would send. Works
/// on the bars that servers deliver (`BasePeriod`).
///
/// The volume of a trade is the day's volume in the quote minus what the bars already hold. So repeated
/// quotes change nothing, and several trades may come in one quote.
class TLiveBars {
public:
    explicit TLiveBars(const TCodeHandler& codes) : codes_(codes) {}

    /// To be called after the bars were loaded. `heldVolume` is what they hold of the day's volume; see
    /// `HeldVolume`.
    void Start(const TDataID& base, const std::vector<TKLineBar>& bars, quint32 heldVolume,
               const TQuoteRecord& now);
    /// Returns how much of the newest day's volume is in the loaded bars. `asked` is the quote at the time of
    /// the request: the answer holds at least its volume.
    quint32 HeldVolume(const TQuoteCode& code, const std::vector<TKLineBar>& bars, const TQuoteRecord& asked,
                       const TQuoteRecord& now) const;
    /// Returns false if the quote brought nothing new. Changes only the newest bar, or adds one.
    bool Take(std::vector<TKLineBar>& bars, const TQuoteRecord& quote);

private:
    /// Totals of the newest trading day in the bars.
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
    double turnover_ = 0;  // sum of price times volume in the newest bar
};

}  // namespace datacenter
