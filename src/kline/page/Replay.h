#pragma once

#include "datacenter/BarFolding.h"

namespace kline {

/// Replays one trading day from its ticks, after the bars of the days before.
class TReplay {
public:
    explicit TReplay(const datacenter::TCodeHandler& codes) : codes_(codes) {}

    /// `base` holds the chart's bars as the servers deliver them; those of the replayed day are left out.
    /// False if there are no trades to replay.
    bool Start(const datacenter::TDataID& period, std::vector<datacenter::TTickRecord> ticks,
               std::span<const datacenter::TKLineBar> base);
    /// Advances the clock, skipping breaks between the sessions.
    void Advance(int seconds);

    const std::vector<datacenter::TKLineBar>& Bars() const { return folded_.Bars(); }
    int Position() const { return int(next_); }
    int Count() const { return int(seconds_.size()); }
    bool IsAtEnd() const { return next_ >= seconds_.size(); }

private:
    void SkipBreak();
    void TakeTrades();

    const datacenter::TCodeHandler& codes_;
    datacenter::TDataID period_;
    std::vector<datacenter::TKLineBar> seconds_;  // bars of one second, for the replayed day
    std::vector<datacenter::TKLineBar> base_;
    datacenter::TFoldTotals totals_;  // of the newest bar in `base_`
    datacenter::TFoldedBars folded_;
    size_t next_ = 0;
    quint32 clock_ = 0;
};

}  // namespace kline
