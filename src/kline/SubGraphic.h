#pragma once

#include "controls/chart/Pane.h"
#include "kline/indicators/TradingSignals.h"

#include <QStringList>

#include <vector>

namespace kline {

/// What the trading-system indicator found. Its lines are scaled prices.
struct TSignals {
    double PriceDivisor = 1;
    TSignalBlock Block;

    int Count() const { return int(Block.Signal.size()); }
    /// 0 is the newest bar.
    int CodeOf(int bar) const {
        return bar >= 0 && bar < Count() ? Block.Signal[size_t(Count() - 1 - bar)] : 0;
    }
};

/// One pane of the K-line chart: the main pane with the candles, or an indicator below it.
class TSubGraphic : public controls::TChartPane {
public:
    QString IndicatorName;
    bool ShowParams = false;  // the pane carries the indicator, not just its name; the title shows parameters
    QStringList ParamTexts;   // "name=value"
    QStringList Sources;      // other codes that the indicator takes data from

    /// The same pane of the compared code, laid over this one.
    std::unique_ptr<TSubGraphic> OverlayPane;
    bool IsOverlay = false;           // this pane belongs to the compared code
    bool SharedOverlayRange = false;  // one scale for both codes

    int FirstLegend = 0;  // of the series in the title; those before it are scrolled away

    int FilledFrom = 0;       // the full calculation that its series come from; later ones only extend it
    bool HasFailed = false;   // the last run of its formula; the title says so
    bool SignalPane = false;  // shows the trading-system indicator
    TSignals Signals;

    /// Takes over what a layout remembers of a pane: name, share of the height and direction.
    void Assign(const TSubGraphic& source);
    /// The indicator's name, with its parameters as "MACD(12,26,9)" when they are shown.
    QString Title() const;
    /// Series that have a name and a value in the pane's title.
    std::vector<controls::TSeries*> LegendSeries() const;

    controls::TKLineSeries* KLineSeries() const;

    /// Fits both scales of the pane, and of its overlay pane, to a window that starts `start` bars before the
    /// newest one. With `useKLine` the candles alone decide over the left scale of their pane. The answer is
    /// how many bars of the window carry data; without any the scales are those of a new pane.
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
