#pragma once

#include "datacenter/Records.h"
#include "foundation/ZBManager.h"
#include "kline/SubGraphic.h"
#include "script/Series.h"

#include <span>
#include <unordered_map>

namespace kline {

/// The record of one bar for the value board. Prices are divided by the code's price divisor.
struct TBoardBarValues {
    quint32 Time = 0;
    double Open = 0, High = 0, Low = 0, Close = 0;
    quint32 OpenInterest = 0, Volume = 0;
    qint32 Amount = 0;
    double Average = 0, Settlement = 0;
};

/// Calculates the indicators of one chart page: takes the bars of every code that the page shows and fills
/// the series of its panes.
///
/// At a new indicator for a pane: `LoadIndicator`, and the history of every code in `pane.Sources` is to be
/// requested and handed in like the page's own. At history: `SetKLineData`, then `CalcIndicator` for every
/// pane. At a quote: `UpdateKLineData`, then `CalcIndicator`. At another code or period: `ClearCodes`.
class TDataCA {
public:
    explicit TDataCA(foundation::TZBManager& catalogue = foundation::KLineIndicators());
    ~TDataCA();
    TDataCA(const TDataCA&) = delete;
    TDataCA& operator=(const TDataCA&) = delete;

    /// Replaces all bars of a code; oldest first.
    void SetKLineData(const datacenter::TQuoteCode& code, std::span<const datacenter::TKLineBar> bars,
                      int priceDecimals);
    /// A live update from the page's displayed bars (all, or the newest ones): the newest stored bar is
    /// written again, everything after it is added. The answer is how many bars changed.
    int UpdateKLineData(const datacenter::TQuoteCode& code, std::span<const datacenter::TKLineBar> bars);
    void RemoveCode(const datacenter::TQuoteCode& code);
    void ClearCodes();

    /// A compared code gets one bar for each bar of the main code, the last one known at its time. While its
    /// older bars are still to come (`isWhole` is false) it has none before its first one. Call it after
    /// either got new bars. Data sources of indicators need no call: they are always aligned.
    void AlignCompareCode(const datacenter::TQuoteCode& mainCode, const datacenter::TQuoteCode& otherCode,
                          bool isWhole = true);

    /// What the indicators are calculated from; empty for an unknown code. Valid until the next call that
    /// changes bars.
    std::span<const datacenter::TKLineBar> GetBars(const datacenter::TQuoteCode& code) const;
    int GetBarCount(const datacenter::TQuoteCode& code) const { return int(GetBars(code).size()); }
    /// Counted back from the newest bar: the bar of that time, or the next later one; -1 outside all bars.
    int FindBarByTime(const datacenter::TQuoteCode& code, quint32 time) const;
    /// `bar` counts back from the newest one; zeros outside.
    TBoardBarValues GetBarValues(const datacenter::TQuoteCode& code, int bar) const;

    /// Puts an indicator of the catalogue into the pane: name, parameters, sources ("82|0101") and empty
    /// series in their colours. False, and an unchanged pane, when the catalogue has none of that name. Load
    /// again after the catalogue changed.
    bool LoadIndicator(const QString& name, TSubGraphic& pane);
    /// Fills the pane's series; after a quote that costs a fraction of a full calculation. False, and empty
    /// series, without bars and when the formula fails.
    bool CalcIndicator(const datacenter::TQuoteCode& code, TSubGraphic& pane);
    /// What formulas may read of the code's bars, under all their names.
    std::vector<std::pair<QString, script::TSeries>> GetInputs(const datacenter::TQuoteCode& code) const;
    /// Remembers in the catalogue which lines the user hides.
    void SaveSeriesVisibility(const TSubGraphic& pane);

private:
    struct TBarStream;
    struct TCalculation;
    struct TIndicatorEngine;

    TBarStream* FindStream(const datacenter::TQuoteCode& code) const;
    TIndicatorEngine* FindEngine(const TSubGraphic& pane) const;
    /// Null when the formula fails.
    TCalculation* Calculate(TIndicatorEngine& engine, TBarStream& stream);
    void BindSources(const TIndicatorEngine& engine, const TBarStream& stream, TCalculation& calculation,
                     size_t from);

    foundation::TZBManager& catalogue_;
    std::unordered_map<datacenter::TQuoteCode, std::unique_ptr<TBarStream>> streams_;
    std::unordered_map<QString, std::unique_ptr<TIndicatorEngine>> engines_;  // by indicator name
    int fullRuns_ = 0;
};

}  // namespace kline
