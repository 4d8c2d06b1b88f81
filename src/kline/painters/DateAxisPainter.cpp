#include "controls/TextFont.h"
#include "kline/painters/Axes.h"

namespace kline {

using controls::TTextFont;
using controls::TXGraphic;

namespace {

/// Keeps the labels of one row from overlapping.
class TRow {
public:
    bool Take(double left, double right) {
        for (const auto& [from, to] : taken_) {
            if (left < to + Gap && right + Gap > from) return false;
        }
        taken_.emplace_back(left, right);
        return true;
    }

private:
    static constexpr double Gap = 4;
    std::vector<std::pair<double, double>> taken_;
};

void PaintClassic(TXGraphic& graphic, const TChart& chart, const TTextFont& large, const TTextFont& small) {
    const QRectF& plot = chart.Panes.back()->PlotRect;
    const std::vector<TDateLabel> labels = DateLabels(chart);
    TRow row;
    graphic.SetPenColor(chart.Look.GridColor);
    for (const bool major : {true, false}) {
        const TTextFont& font = major ? large : small;
        for (const TDateLabel& label : labels) {
            if (label.Major != major) continue;
            const double x = std::round(chart.BarToX(label.Offset));
            const double end = x + 3 + font.Width(label.Text);
            if (x < plot.left() || end > chart.Size.width() || !row.Take(x, end)) continue;
            graphic.DrawLine(x, plot.bottom() + 1, x, plot.bottom() + chart.DateAxisHeight);
            const double top = plot.bottom() + (chart.DateAxisHeight - font.Height()) / 2;
            graphic.TextOutAt(font, label.Text, {x + 3, top}, chart.Look.DateColor);
        }
    }
}

void PaintNewStyle(TXGraphic& graphic, const TChart& chart, const TTextFont& large, const TTextFont& small) {
    const QRectF& plot = chart.Panes.back()->PlotRect;
    const std::vector<TDateLabel> labels = NewStyleDateLabels(chart);
    graphic.SetPenColor(chart.Look.FrameColor);
    for (const bool major : {false, true}) {
        const TTextFont& font = major ? large : small;
        const double top = plot.bottom() + (major ? chart.DateAxisHeight - large.Height() : 3);
        TRow row;
        for (const TDateLabel& label : labels) {
            if (label.Major != major) continue;
            const double middle = chart.BarToX(label.Offset) + chart.BodyWidth * 0.5;
            const double width = font.Width(label.Text);
            const double left = std::clamp(std::round(middle - width / 2), plot.left(),
                                           std::max(plot.left(), plot.right() - width));
            if (!row.Take(left, left + width)) continue;
            if (!major) graphic.DrawLine(middle, plot.bottom() + 2, middle, plot.bottom() + 5);
            graphic.TextOutAt(font, label.Text, {left, top}, chart.Look.DateColor);
        }
    }
}

}  // namespace

void PaintDateAxis(TXGraphic& graphic, const TChart& chart) {
    if (chart.Panes.back()->PlotRect.isEmpty()) return;
    const QFont font = ScaledFont(chart.Look.DateFontName, chart.Size.height() * 0.015, 10, 11);
    const auto large = TTextFont::Get(font);
    const auto small = TTextFont::Get(QFont(font.family(), font.pointSize() - 1));
    if (chart.HasTwoDateRows())
        PaintNewStyle(graphic, chart, *large, *small);
    else
        PaintClassic(graphic, chart, *large, *small);
}

}  // namespace kline
