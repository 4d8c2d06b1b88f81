#pragma once

#include "controls/chart/Pane.h"
#include "kline/indicators/TradingSignals.h"

#include <QStringList>

#include <vector>

namespace kline {

/// The results of the trading-system indicator. Its lines are scaled prices.
struct TSignals {
    double PriceDivisor = 1;
    TSignalBlock Block;

    int Count() const { return int(Block.Signal.size()); }
    /// The signal at a bar; 0 is the newest one.
    int CodeOf(int bar) const {
        return bar >= 0 && bar < Count() ? Block.Signal[size_t(Count() - 1 - bar)] : 0;
    }
};

/// One pane of the K-line chart: the main pane with the candles, or an indicator below it.
class TSubGraphic : public controls::TChartPane {
public:
    QString IndicatorName;
    bool ShowParams = false;  // the indicator is loaded; the title shows its parameters
    QStringList ParamTexts;   // "name=value"
    QStringList Sources;      // other codes that the indicator takes data from
    int VolumeDecimals = 0;   // of the code whose bars the pane shows

    /// The pane of the compared code, drawn in the same place; null without one.
    std::unique_ptr<TSubGraphic> OverlayPane;
    bool IsOverlay = false;           // this pane belongs to the compared code
    bool SharedOverlayRange = false;  // one scale for both codes

    int FirstLegend = 0;  // first series whose value is in the title; arrows there change it

    int FilledFrom = 0;       // number of the full calculation behind the series
    bool HasFailed = false;   // the last run of its formula; the title says so
    bool SignalPane = false;  // shows the trading-system indicator
    TSignals Signals;

    /// Copies the settings that a layout keeps: name, share of the height, and whether the pane is inverted.
    void Assign(const TSubGraphic& source);
    /// The indicator's name, with its parameters as "MACD(12,26,9)" when they are shown.
    QString Title() const;
    /// Series that have a name and a value in the pane's title.
    std::vector<controls::TSeries*> LegendSeries() const;

    controls::TKLineSeries* KLineSeries() const;

    /// Fits both scales of the pane and of its overlay to `count` bars, from the bar `start` back. With
    /// `useKLine`, candles alone determine the left scale. Returns how many of these bars have data; if none
    /// has, the scales are reset.
    int CalcRange(int start, int count, bool useKLine);

private:
    struct TRanges {
        controls::TValueRange Left, Right;
        int VisibleBars = 0;
    };
    TRanges ComputeRange(int start, int count, bool useKLine) const;
    void Fit(const TRanges& ranges);
    void FitAxis(controls::TValueAxis& axis, const controls::TValueRange& range) const;
};

}  // namespace kline
