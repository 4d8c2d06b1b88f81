#pragma once

#include <span>

#include "datacenter/CodeHandler.h"

/// Combines short bars into longer ones, for example minutes into hours.
namespace datacenter {

/// Exact totals of a folded bar, which itself only has rounded ones.
struct TFoldTotals {
    double Turnover = 0;  // sum of average price times volume
    qint64 Amount = 0;
};

/// Adds a bar to the last folded one if both belong to the same bar of the period. Otherwise opens a new one
/// and returns true. `totals` are those of the last folded bar. The caller only keeps them for the next call.
bool FoldBar(const TCodeHandler& codes, const TDataID& period, std::vector<TKLineBar>& folded,
             const TKLineBar& bar, TFoldTotals& totals);
std::vector<TKLineBar> FoldBars(const TCodeHandler& codes, const TDataID& period,
                                std::span<const TKLineBar> bars);

/// The folded bars of one code. When its newest bars change, only the last folded bar is computed again.
class TFoldedBars {
public:
    /// Folds all bars again.
    void Fold(const TCodeHandler& codes, const TDataID& period, std::span<const TKLineBar> base);
    /// To be called when the newest base bar has changed or bars were added. Returns how many folded bars
    /// changed or are new.
    int FoldEnd(const TCodeHandler& codes, std::span<const TKLineBar> base);

    const std::vector<TKLineBar>& Bars() const { return bars_; }

private:
    void FoldFrom(const TCodeHandler& codes, std::span<const TKLineBar> base, size_t position);

    TDataID period_;
    std::vector<TKLineBar> bars_;
    size_t lastBegin_ = 0;  // position in `base` where the last folded bar begins
};

/// Whether the servers deliver the bars of this period, so that they needn't be folded.
bool IsBasePeriod(const TDataID& period);
/// The period whose bars the servers deliver and from which this one is folded: one second (made of ticks),
/// one minute, five minutes or a day.
TDataID BasePeriod(const TDataID& period);

/// Returns one bar for each second with a trade. The first record is never counted as a trade: in a block
/// from the middle of a day, the volume before it is unknown.
std::vector<TKLineBar> MakeSecondBars(std::span<const TTickRecord> ticks, int priceDecimals);
/// Converts a sum of scaled price times volume to the amount of a bar, as servers calculate it.
qint32 AmountOf(double turnover, int priceDecimals);

}  // namespace datacenter
