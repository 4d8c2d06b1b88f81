#pragma once

#include <span>

#include "datacenter/CodeHandler.h"

/// Bars made of shorter ones.
namespace datacenter {

/// Takes the next bar into the last folded one when both belong to one bar of the period, else opens a new
/// one: true.
bool FoldBar(const TCodeHandler& codes, const TDataID& period, std::vector<TKLineBar>& folded,
             const TKLineBar& bar);
std::vector<TKLineBar> FoldBars(const TCodeHandler& codes, const TDataID& period,
                                std::span<const TKLineBar> bars);

/// The folded bars of a code whose newest bars change all the time.
class TFoldedBars {
public:
    /// All anew.
    void Fold(const TCodeHandler& codes, const TDataID& period, std::span<const TKLineBar> base);
    /// The newest base bar changed, or some were added: folds the last bar again. The answer is how many
    /// folded bars changed, the new ones included.
    int FoldEnd(const TCodeHandler& codes, std::span<const TKLineBar> base);

    const std::vector<TKLineBar>& Bars() const { return bars_; }

private:
    void FoldFrom(const TCodeHandler& codes, std::span<const TKLineBar> base, size_t position);

    TDataID period_;
    std::vector<TKLineBar> bars_;
    size_t lastBegin_ = 0;  // position of the base bar with which the last one begins
};

/// Whether a chart of that period shows the bars as the servers deliver them.
bool IsBasePeriod(const TDataID& period);
/// The bars that the servers deliver for the period: one second (made of ticks), one minute, five minutes or
/// a day.
TDataID BasePeriod(const TDataID& period);

/// One bar for each second with a trade. A block of ticks that starts in the middle of a day begins with the
/// trade after its first, as the volume before that one is unknown.
std::vector<TKLineBar> MakeSecondBars(std::span<const TTickRecord> ticks);

}  // namespace datacenter
