#pragma once

#include "datacenter/Records.h"
#include "formula/IndicatorEntry.h"
#include "foundation/ZBManager.h"
#include "kline/SubGraphic.h"
#include "script/Series.h"

#include <span>
#include <unordered_map>

namespace kline {

/// The values of one bar for the value board. Prices are divided by the code's price divisor.
struct TBoardBarValues {
    quint32 Time = 0;
    double Open = 0, High = 0, Low = 0, Close = 0;
    quint32 OpenInterest = 0, Volume = 0;
    qint32 Amount = 0;
    double Average = 0, Settlement = 0;
};

/// Calculates the indicators of one chart page: takes the bars of every code that the page shows, and fills
/// the series of its panes.
///
/// For a new indicator in a pane, call `LoadIndicator`, then request the history of every code in
/// `pane.Sources` and pass it on like that of the page's code. When history arrives, call `SetKLineData`,
/// then `CalcIndicator` for every pane; after a quote `UpdateKLineData`, then `CalcIndicator`; for another
/// code or period `ClearCodes`.
class TDataCA {
public:
    explicit TDataCA(foundation::TZBManager& catalogue = foundation::KLineIndicators());
    ~TDataCA();
    TDataCA(const TDataCA&) = delete;
    TDataCA& operator=(const TDataCA&) = delete;

    /// The page's code, with the period of the bars of all codes.
    datacenter::TDataID MainId;

    /// Replaces all bars of a code; oldest first.
    void SetKLineData(const datacenter::TQuoteCode& code, std::span<const datacenter::TKLineBar> bars,
                      int priceDecimals, int volumeDecimals = 0);
    /// Takes live changes from the page's bars (all, or the newest ones): replaces the newest stored bar and
    /// adds those after it. Returns how many bars have changed.
    int UpdateKLineData(const datacenter::TQuoteCode& code, std::span<const datacenter::TKLineBar> bars);
    void RemoveCode(const datacenter::TQuoteCode& code);
    void ClearCodes();

    /// Gives the compared code one bar for each bar of the main code since its own first one: that of the
    /// same period, or the last one before. To be called after either code got new bars. Sources of
    /// indicators need no call.
    void AlignCompareCode(const datacenter::TQuoteCode& otherCode);

    /// The bars from which the indicators are calculated; empty for an unknown code. Valid until the next
    /// call that changes bars.
    std::span<const datacenter::TKLineBar> GetBars(const datacenter::TQuoteCode& code) const;
    int GetBarCount(const datacenter::TQuoteCode& code) const { return int(GetBars(code).size()); }
    /// Counted back from the newest bar: the bar of that time, or the next later one; -1 outside all bars.
    int FindBarByTime(const datacenter::TQuoteCode& code, quint32 time) const;
    /// `bar` counts back from the newest one; zeros outside.
    TBoardBarValues GetBarValues(const datacenter::TQuoteCode& code, int bar) const;

    /// Puts an indicator of the catalogue into the pane: name, parameters, sources ("82|0101") and empty
    /// series in their colours. Returns false and leaves the pane as it is if the catalogue has none of that
    /// name. To be called again after a change of the catalogue.
    bool LoadIndicator(const QString& name, TSubGraphic& pane);
    /// Shows only candles in the pane, which needs no catalogue. The pane keeps its name.
    void LoadCandles(TSubGraphic& pane);
    /// Fills the pane's series; after a quote, only their newest values. Returns false and clears the series
    /// if there are no bars or the formula fails.
    bool CalcIndicator(const datacenter::TQuoteCode& code, TSubGraphic& pane);
    /// The values of the code's bars that formulas can read, under all their names.
    std::vector<std::pair<QString, script::TSeries>> GetInputs(const datacenter::TQuoteCode& code) const;
    /// Saves in the catalogue which lines the user has hidden.
    void SaveSeriesVisibility(const TSubGraphic& pane);

private:
    struct TBarStream;
    struct TCalculation;
    struct TIndicatorEngine;

    void Load(const formula::TIndicator& indicator, TSubGraphic& pane);
    TBarStream* FindStream(const datacenter::TQuoteCode& code) const;
    TIndicatorEngine* FindEngine(const TSubGraphic& pane) const;
    /// Runs the formula over the bars; null if it fails.
    TCalculation* Calculate(TIndicatorEngine& engine, TBarStream& stream);
    void BindSources(const TIndicatorEngine& engine, const TBarStream& stream, TCalculation& calculation,
                     size_t from);

    foundation::TZBManager& catalogue_;
    std::unordered_map<datacenter::TQuoteCode, std::unique_ptr<TBarStream>> streams_;
    std::unordered_map<QString, std::unique_ptr<TIndicatorEngine>> engines_;  // by indicator name
    int fullRuns_ = 0;
};

}  // namespace kline
