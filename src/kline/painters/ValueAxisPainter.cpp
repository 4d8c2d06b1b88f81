#include "controls/TextFont.h"
#include "foundation/Texts.h"
#include "foundation/TextTables.h"
#include "kline/painters/Axes.h"
#include "kline/painters/SeriesPainters.h"

namespace kline {

using controls::TTextFont;
using controls::TValueAxis;
using controls::TXGraphic;

namespace {

constexpr QColor Grey{156, 156, 156}, Green{0, 128, 0};
constexpr QColor GradientTop{0, 0, 0}, GradientBottom{28, 42, 50};

/// The area of all panes, without their axes.
QRectF Ground(const TChart& chart) {
    const QRectF& first = chart.Panes.front()->PlotRect;
    return {first.left(), chart.Panes.front()->OuterRect.top(), first.width(),
            chart.PlotBottom() - chart.Panes.front()->OuterRect.top()};
}

QColor Mix(const QColor& a, const QColor& b, double share) {
    const auto mix = [share](int from, int to) { return int(std::lrint(from + (to - from) * share)); };
    return {mix(a.red(), b.red()), mix(a.green(), b.green()), mix(a.blue(), b.blue())};
}

/// Paints the value axes of one chart, pane by pane.
class TAxisPainter {
public:
    TAxisPainter(TXGraphic& graphic, TChart& chart)
        : graphic_(graphic), chart_(chart), look_(chart.Look), font_(TTextFont::Get(chart.ValueFont())) {}

    void PaintPane(const TSubGraphic& pane) {
        if (pane.PlotRect.isEmpty()) return;
        if (!pane.IsOverlay) PaintFrame(pane);
        if (!chart_.ShowValueAxis || chart_.DataBarCount == 0) return;
        if (pane.IsOverlay && chart_.Bars(true).Bars.empty()) return;  // not loaded yet
        PaintLeftScale(pane);
        if (pane.HasRightAxis()) PaintRightScale(pane);
    }

    /// Paints the switches for the line at the newest price and for the signal texts, below the panes.
    void PaintSignalLabels(const TSubGraphic& pane) {
        const QRectF& plot = pane.PlotRect;
        const bool right = chart_.AxisSide == 1;
        const double left = right ? plot.right() + 4 : pane.OuterRect.left() + 4;
        const double end = right ? plot.right() + chart_.AxisWidth : plot.left() - 4;
        // In the lower one of two date rows, where they don't touch the first time.
        const double room = chart_.DateAxisHeight - font_->Height();
        const double top = plot.bottom() + (chart_.HasTwoDateRows() ? room : room / 2);
        TChartCommons& common = *chart_.Common;
        const QString first = foundation::K("str31"), second = foundation::K("str32");
        PaintSwitch(first, {left, top}, common.LastPriceLine, look_.NewStyle ? Qt::white : look_.ValueColor);
        PaintSwitch(second, {std::max(end - font_->Width(second), left + font_->Width(first) + 4), top},
                    common.SignalTexts, look_.NewStyle ? Qt::white : Green);
    }

private:
    void PaintFrame(const TSubGraphic& pane) {
        const QRectF& plot = pane.PlotRect;
        const QRectF& outer = pane.OuterRect;
        graphic_.SetPenColor(look_.GridColor);
        graphic_.DrawLine(plot.left(), plot.top(), plot.right(), plot.top());
        if (look_.NewStyle) {
            if (&pane != chart_.Panes.front().get())
                graphic_.DrawLine(plot.left(), outer.top(), plot.right(), outer.top());
            return;
        }
        graphic_.DrawFrame({plot.left(), outer.top(), plot.width() + 1, plot.bottom() - outer.top() + 1});
        graphic_.DrawLine(outer.left(), outer.top(), outer.right(), outer.top());
        graphic_.DrawLine(outer.left(), outer.top(), outer.left(), outer.bottom());
    }

    int Divisions(const TSubGraphic& pane) const {
        const double rows = pane.PlotRect.height() / font_->Height();
        if (chart_.AxisSide == 1) return std::min(controls::RoundPixel(rows), 15);
        return controls::RoundPixel(rows / (pane.KLineSeries() ? 3.5 : 2));
    }

    bool IsInside(const TSubGraphic& pane, double y) const {
        return y > pane.PlotRect.top() && y <= pane.PlotRect.bottom();
    }

    void Label(const TSubGraphic& pane, const TTick& tick, double x, bool endsThere, const QColor& color) {
        const double top = std::round(tick.Y - font_->Height() / 2.0);
        if (top + font_->Height() > pane.PlotRect.bottom()) return;
        graphic_.TextOutAt(*font_, tick.Text, {endsThere ? x - font_->Width(tick.Text) : x, top}, color);
    }

    void Line(double from, double to, double y, const QColor& color, bool dotted) {
        graphic_.SetPenColor(color);
        graphic_.SetDotted(dotted);
        graphic_.DrawLine(from, y, to, y);
        graphic_.SetDotted(false);
    }

    /// A short line beside the plot, followed by the value.
    void Mark(const TSubGraphic& pane, const TTick& tick, bool atRight, bool labelled, const QColor& color) {
        const double left = pane.PlotRect.left(), right = pane.PlotRect.right();
        const double x = atRight ? right : left - 4;
        Line(x, x + 4, tick.Y, look_.NewStyle ? Grey : look_.GridColor, false);
        if (labelled) Label(pane, tick, atRight ? right + AxisMargin : left - AxisMargin, !atRight, color);
    }

    void PaintLeftScale(const TSubGraphic& pane) {
        const bool atRight = chart_.HasScaleAtRight(pane);
        const bool everyLabel = chart_.Compares() || chart_.AxisSide != 1;
        const QColor color = chart_.Compares() ? CompareColor(pane) : look_.ValueColor;
        const std::vector<TTick> ticks =
            ValueTicks(pane, pane.Left, Divisions(pane), chart_.Bars(pane.IsOverlay).Decimals);
        for (size_t k = 0; k < ticks.size(); ++k) {
            const TTick& tick = ticks[k];
            if (!IsInside(pane, tick.Y)) continue;
            const bool labelled = everyLabel || k % 2 == 0;
            // At the borders of the pane, a grid line would only make them thicker.
            const bool atBorder = k == 0 || k + 1 == ticks.size();
            const bool ruled = !pane.IsOverlay && !atBorder && (look_.NewStyle ? k % 2 == 0 : labelled);
            if (ruled)
                Line(pane.PlotRect.left(), pane.PlotRect.right(), tick.Y, look_.GridColor, !look_.NewStyle);
            Mark(pane, tick, atRight, labelled, color);
        }
    }

    QColor CompareColor(const TSubGraphic& pane) const {
        return pane.IsOverlay == chart_.OverlayOnTop ? look_.AxisTextColor : look_.LowerColor;
    }

    void PaintRightScale(const TSubGraphic& pane) {
        if (const double zero = pane.Right.ValueToY(0);
            std::min(pane.Right.Min, pane.Right.Max) < 0 && IsInside(pane, zero))
            Line(pane.PlotRect.left(), pane.PlotRect.right(), zero, Green, false);
        if (chart_.Compares()) return;  // both sides are taken by the two codes
        const bool atRight = chart_.AxisSide != 1;
        const std::vector<TTick> ticks =
            ValueTicks(pane, pane.Right, Divisions(pane), chart_.Bars().Decimals);
        for (size_t k = 0; k < ticks.size(); ++k) {
            if (IsInside(pane, ticks[k].Y))
                Mark(pane, ticks[k], atRight, atRight || k % 2 == 0, look_.ValueColor);
        }
    }

    void PaintSwitch(const QString& text, const QPointF& at, bool& on, const QColor& offColor) {
        if (text.isEmpty()) return;
        graphic_.TextOutAt(*font_, text, at, on ? QColor(Qt::red) : offColor);
        const QRectF area(at, QSizeF(font_->Width(text), font_->Height()));
        chart_.HotAreas.push_back({area, [&on, &chart = chart_] {
                                       on = !on;
                                       chart.MarkForRepaint(ERepaint::Everything);
                                   }});
    }

    TXGraphic& graphic_;
    TChart& chart_;
    const TChartLook& look_;
    std::shared_ptr<const TTextFont> font_;
};

/// Marks the beginning of the current day in every pane.
void PaintDaySplit(TXGraphic& graphic, const TChart& chart) {
    const std::optional<int> offset = TodaysBeginning(chart);
    if (!offset) return;
    const double x = chart.BarToX(*offset);
    graphic.SetPenColor(chart.Look.NewStyle ? Grey : chart.Look.GridColor);
    for (const auto& pane : chart.Panes) {
        const QRectF& plot = pane->PlotRect;
        graphic.DrawLine(x, std::max(plot.bottom() - 40, plot.top()), x, plot.bottom());
    }
}

void PaintNoBars(TXGraphic& graphic, const TChart& chart) {
    graphic.SetGdiPlus(true);
    graphic.SetFontColor(QColor(192, 192, 192));
    graphic.SetTextAlignment(TXGraphic::TAlign::Centre);
    graphic.SetLineAlignment(TXGraphic::TAlign::Centre);
    graphic.DrawStringInRect(
        QFont(chart.Look.ScaleFontName, 12),
        chart.IsLoading ? QStringLiteral("正在载入……") : foundation::K("str187"),
        chart.CodeText.isEmpty() ? QRectF(QPointF(), chart.Size) : chart.Panes.front()->PlotRect);
    graphic.SetGdiPlus(false);
}

}  // namespace

std::vector<TTick> ValueTicks(const TSubGraphic& pane, const TValueAxis& axis, int divisions, int decimals) {
    std::vector<TTick> ticks;
    const double span = std::abs(axis.Max - axis.Min), scale = foundation::PowerOf10(decimals);
    if (ShowsPrices(pane, axis) && span * scale < divisions) {
        // One tick for each possible price, as there are fewer of them than divisions.
        constexpr double Tiny = 1e-6;
        const double last = std::floor(std::max(axis.Min, axis.Max) * scale + Tiny);
        for (double price = std::ceil(std::min(axis.Min, axis.Max) * scale - Tiny); price <= last; ++price)
            ticks.push_back({axis.ValueToY(price / scale), ValueText(pane, axis, price / scale, decimals)});
        return ticks;
    }
    // For small volumes, a number of divisions that gives possible volumes.
    const double steps = span * foundation::PowerOf10(pane.VolumeDecimals);
    const int whole = ShowsVolume(pane) && steps < 200 ? int(std::lrint(steps)) : 0;
    for (int count = divisions; whole > 0 && count > 1; --count)
        if (whole % count == 0) {
            divisions = count;
            break;
        }
    for (int k = 0; divisions > 0 && k <= divisions; ++k) {
        const double value = axis.Min + (axis.Max - axis.Min) * k / divisions;
        ticks.push_back({axis.ValueToY(value), ValueText(pane, axis, value, decimals)});
    }
    return ticks;
}

void PaintGround(TXGraphic& graphic, const TChart& chart, const QRectF& rect) {
    if (!chart.Look.NewStyle || !chart.Look.NewStyleBG) {
        graphic.FillRect(rect, chart.Look.BackColor);
        return;
    }
    const QRectF ground = Ground(chart);
    const auto colorAt = [&](double y) {
        return Mix(GradientTop, GradientBottom, (y - ground.top()) / std::max(ground.height(), 1.0));
    };
    graphic.FillGradient(rect, {{0, colorAt(rect.top())}, {1, colorAt(rect.bottom())}});
}

void PaintAxes(TXGraphic& graphic, TChart& chart) {
    graphic.Clear(chart.Look.BackColor);
    if (chart.Panes.empty()) return;
    if (chart.CodeText.isEmpty()) {
        PaintNoBars(graphic, chart);
        return;
    }
    if (chart.Look.NewStyle && chart.Look.NewStyleBG) PaintGround(graphic, chart, Ground(chart));
    TAxisPainter painter(graphic, chart);
    for (const auto& pane : chart.Panes) {
        painter.PaintPane(*pane);
        if (pane->OverlayPane) painter.PaintPane(*pane->OverlayPane);
    }
    if (chart.Look.NewStyle) {
        graphic.SetPenColor(chart.Look.FrameColor);
        graphic.SetPenWidth(2);
        graphic.DrawFrame(Ground(chart).adjusted(-1, -1, 1, 2));
        graphic.SetPenWidth(1);
    }
    const auto showsSignals = [](const auto& pane) { return pane->SignalPane; };
    if (chart.Look.NewStyle ? std::any_of(chart.Panes.begin(), chart.Panes.end(), showsSignals)
                            : showsSignals(chart.Panes.back()))
        painter.PaintSignalLabels(*chart.Panes.back());
    if (chart.DataBarCount == 0)
        PaintNoBars(graphic, chart);
    else if (chart.ShowDateAxis)
        PaintDateAxis(graphic, chart);
    if (chart.Look.DaySplit) PaintDaySplit(graphic, chart);
}

}  // namespace kline
