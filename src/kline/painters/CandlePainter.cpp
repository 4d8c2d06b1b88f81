#include "kline/painters/SeriesPainters.h"

namespace kline {

using controls::HasValue;
using controls::TBarValues;
using controls::TKLineSeries;
using controls::TSeriesPlot;

namespace {

bool IsValid(const TBarValues& bar) {
    return HasValue(bar.Open) && HasValue(bar.High) && HasValue(bar.Low) && HasValue(bar.Close);
}

bool Falls(double open, double close, double closeBefore) {
    return close < open || (close == open && close < closeBefore);
}

/// Paints the bars of one K-line series: bodies with wicks, or vertical lines with two ticks.
class TCandles {
public:
    TCandles(const TSeriesView& view, const TKLineSeries& series, const TSeriesPlot& plot)
        : view_(view),
          series_(series),
          plot_(plot),
          pixel_(view.Graphic.Hairline()),
          width_(view.Graphic.OddWidth(plot.BarWidth)),
          middle_((width_ - pixel_) / 2),
          rise_(view.IsBelow ? view.Chart.Look.LowerColor : view.Chart.Look.RiseColor),
          fall_(view.IsBelow ? view.Chart.Look.LowerColor : view.Chart.Look.FallColor),
          blocks_(view.Chart.Common->KMode == 1 && !view.IsBelow) {}

    void Paint() {
        if (plot_.BarWidth > 1)
            PaintBars();
        else
            PaintColumns();
    }

private:
    /// Bars without a body: those that share a pixel column become one upright line.
    void PaintColumns() {
        plot_.ForEachColumn(view_.Graphic, [this](int first, int last, double x) {
            TBarValues group;
            bool found = false;
            for (int i = first; i <= last; ++i) {
                const TBarValues bar = Bar(i);
                if (!IsValid(bar)) continue;
                if (!found) group = bar;
                found = true;
                group.High = std::max(group.High, bar.High);
                group.Low = std::min(group.Low, bar.Low);
                group.Close = bar.Close;
            }
            if (!found) return;
            const auto [top, bottom] = std::minmax({Row(group.High), Row(group.Low)});
            const double closeBefore = first > 0 ? Bar(first - 1).Close : group.Open;
            Upright(x, top, bottom + pixel_, Falls(group.Open, group.Close, closeBefore) ? fall_ : rise_);
        });
    }

    void PaintBars() {
        for (int i = plot_.First; i <= plot_.Last; ++i) {
            const TBarValues bar = Bar(i);
            if (!IsValid(bar)) continue;
            const bool falls = Falls(bar.Open, bar.Close, i > 0 ? Bar(i - 1).Close : bar.Close);
            const double x = view_.Graphic.SnapX(plot_.Start + i * plot_.Step);
            if (series_.Kind == controls::ESeriesKind::Bars)
                PaintTicks(bar, x, falls ? fall_ : rise_);
            else
                PaintBody(bar, i, x, falls);
        }
    }

    /// A vertical line with a tick for the open at its left and one for the close at its right.
    void PaintTicks(const TBarValues& bar, double x, const QColor& color) {
        const auto [top, bottom] = std::minmax({Row(bar.High), Row(bar.Low)});
        Upright(x + middle_, top, bottom + pixel_, color);
        view_.Graphic.FillRect({x, Row(bar.Open), middle_, pixel_}, color);
        view_.Graphic.FillRect({x + middle_ + pixel_, Row(bar.Close), middle_, pixel_}, color);
    }

    void PaintBody(const TBarValues& bar, int position, double x, bool falls) {
        controls::TXGraphic& graphic = view_.Graphic;
        const auto [bodyTop, bodyBottom] = std::minmax({Row(bar.Open), Row(bar.Close)});
        const auto [top, bottom] = std::minmax({Row(bar.High), Row(bar.Low)});
        const QRectF body(x, bodyTop, width_, bodyBottom - bodyTop + pixel_);
        const bool marked = IsMarked(series_.GetCount() - 1 - position);
        const QColor color = marked && !blocks_ ? view_.Ink(MarkColor()) : falls ? fall_ : rise_;

        Upright(x + middle_, top, bodyTop, color);
        Upright(x + middle_, body.bottom(), bottom + pixel_, color);
        if (blocks_) {
            PaintBlock(graphic, body, color, marked);
            return;
        }
        if (falls || body.height() < 3 * pixel_) {
            graphic.FillRect(body, color);
            return;
        }
        if (view_.Pane.SignalPane) PaintGround(graphic, view_.Chart, body);
        graphic.SetPenColor(color);
        graphic.DrawFrame(body);
    }

    /// Whether to highlight the bar: in the trading-system pane, the newest one while a signal is on.
    bool IsMarked(int bar) const {
        if (!view_.Pane.SignalPane || bar != view_.Chart.FirstBar || view_.Chart.Practice.EditingBar)
            return false;
        const int code = view_.Pane.Signals.CodeOf(0);
        return code > 0 && code < 17 && code != 4 && code != 14 && (code < 7 || code > 10);
    }
    QColor MarkColor() const {
        return view_.Chart.Look.ColourVariant ? QColor(255, 203, 5) : QColor(255, 255, 0);
    }

    TBarValues Bar(int position) const {
        const auto at = size_t(position);
        return {series_.Opens.Values()[at], series_.Highs.Values()[at], series_.Lows.Values()[at],
                series_.Closes.Values()[at]};
    }

    double Row(double value) const { return plot_.Row(view_.Graphic, value); }

    void Upright(double x, double top, double bottom, const QColor& color) {
        if (bottom > top) view_.Graphic.FillRect({x, top, pixel_, bottom - top}, color);
    }

    const TSeriesView& view_;
    const TKLineSeries& series_;
    const TSeriesPlot& plot_;
    const double pixel_;   // one device pixel
    const double width_;   // of a body
    const double middle_;  // from its left edge to the wick
    const QColor rise_, fall_;
    const bool blocks_;
};

}  // namespace

void PaintCandles(const TSeriesView& view, const TKLineSeries& series) {
    const TSeriesPlot plot = view.Plot(series.Closes.Values(), view.Pane.Left);
    TCandles(view, series, plot).Paint();
}

}  // namespace kline
