#include "kline/labels/PaneTitles.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "controls/TextFont.h"
#include "foundation/Texts.h"
#include "kline/labels/SignalLabels.h"
#include "kline/labels/TitleLine.h"
#include "kline/painters/SeriesPainters.h"
#include "platform/Paths.h"

namespace kline {

using controls::TSeries;
using controls::TSingleSeries;
using controls::TTextFont;

namespace {

constexpr double Gap = 15;
constexpr double ArrowWidth = 14;

QFont TitleFont(const TChart& chart, bool struckOut = false) {
    QFont font = FittingFont(chart.Look.TitleFont, chart.TitleHeight);
    font.setStrikeOut(struckOut);
    return font;
}

/// The bar whose values the titles show: the one under the crosshair or the mouse, else the newest.
int LegendBar(const TChart& chart) {
    const bool isChosen = chart.CrosshairOn || chart.CursorPane >= 0;
    return std::max(chart.FirstBar + (isChosen ? chart.CursorBar : 0), 0);
}

double RightEnd(const TChart& chart, const TSubGraphic& pane) {
    const bool hasButtons = &pane == &chart.TopPane(*chart.Panes.front()) && chart.Strips.ShowDrawPictures;
    return hasButtons ? std::min(pane.TitleRect.right(), chart.Size.width() - 42)
                      : pane.TitleRect.right() - 3;
}

/// The series' largest and smallest visible value.
std::array<double, 2> VisibleRange(const TChart& chart, const TSingleSeries& series) {
    const int first = std::max(chart.FirstBar, 0);
    return {series.GetMax(first, chart.BarCount), series.GetMin(first, chart.BarCount, false)};
}

/// Decimals of a line's values in the title: one more than prices have, for volumes those of the market,
/// elsewhere about four digits of what the line's scale spans. The line may share the scale with far larger
/// values, such as a ratio with volumes.
int LegendDecimals(const TChart& chart, const TSubGraphic& pane, const TSingleSeries& series) {
    if (ShowsVolume(pane)) return pane.VolumeDecimals;
    const controls::TValueAxis& axis = pane.AxisOf(series);
    if (ShowsPrices(pane, axis)) return chart.Bars(pane.IsOverlay).Decimals + 1;
    double largest = 0;
    for (const double value : VisibleRange(chart, series))
        if (controls::HasValue(value)) largest = std::max(largest, std::abs(value));
    const double span = std::min(std::abs(axis.Max - axis.Min), largest);
    if (!(span > 0)) return 4;
    const int digits = int(std::floor(std::log10(span)));
    return std::clamp((digits < 2 ? 3 : 4) - digits, 0, 4);  // always 2 for indicators from 0 to 100
}

/// Width that is enough for every visible value.
double LegendWidth(const TChart& chart, const TSingleSeries& series, const TTextFont& font, int decimals) {
    double width = 0;
    for (const double value : VisibleRange(chart, series)) {
        const QString text = controls::HasValue(value) ? foundation::FixedText(value, decimals) : QString();
        width = std::max<double>(width,
                                 font.Width(series.Name.trimmed().toUpper() + QStringLiteral(": ") + text));
    }
    return width + 4;
}

/// The arrow pictures from the user's or else the system's folder; a folder counts only if it has both.
const QPixmap& ArrowPicture(int step) {
    static const std::array<QPixmap, 2> pictures = [] {
        for (const QString& folder : {platform::GetPrivateFolder(), platform::GetSystemFolder()}) {
            std::array pair{QPixmap(platform::ResolvePath(folder + QStringLiteral("Image/cs_subLeft.ico"))),
                            QPixmap(platform::ResolvePath(folder + QStringLiteral("Image/cs_subRight.ico")))};
            if (!pair[0].isNull() && !pair[1].isNull()) return pair;
        }
        return std::array<QPixmap, 2>();
    }();
    return pictures[step < 0 ? 0 : 1];
}

void PaintArrow(controls::TXGraphic& graphic, TChart& chart, int pane, const QRectF& area, int step) {
    const QPointF middle = area.center();
    if (const QPixmap& picture = ArrowPicture(step); !picture.isNull()) {
        const QSizeF size = QSizeF(picture.size()).scaled(area.size(), Qt::KeepAspectRatio);
        graphic.DrawImage(picture, {middle - QPointF(size.width(), size.height()) / 2, size});
    } else {
        PaintArrowHead(graphic, chart, middle, step * 3);
    }
    chart.HotAreas.push_back({area, [&chart, pane, step] {
                                  TSubGraphic* scrolled = chart.Pane(pane);
                                  if (!scrolled) return;
                                  scrolled->FirstLegend += step;
                                  chart.SetCrosshairOn(false);
                                  chart.MarkForRepaint(ERepaint::Everything);
                              }});
}

/// Sets the places of the values from `x` on, and paints the arrows that scroll them.
void PlaceLegends(controls::TXGraphic& graphic, TChart& chart, int index, double x) {
    TSubGraphic& pane = chart.TopPane(*chart.Panes[size_t(index)]);
    const auto font = TTextFont::Get(TitleFont(chart));
    const std::vector<TSeries*> legend = pane.LegendSeries();
    const double end = RightEnd(chart, pane);
    pane.FirstLegend = std::clamp(pane.FirstLegend, 0, std::max(int(legend.size()) - 1, 0));
    bool more = false;
    for (int i = 0; i < int(legend.size()); ++i) {
        TSeries& series = *legend[size_t(i)];
        series.LegendRect = QRectF(-1, -1, 0, 0);
        if (i < pane.FirstLegend || series.Name.trimmed().isEmpty() || more) continue;
        const auto& single = static_cast<const TSingleSeries&>(series);
        const double width = LegendWidth(chart, single, *font, LegendDecimals(chart, pane, single));
        // Room for the arrows, unless all values fit.
        const double limit = i + 1 < int(legend.size()) || pane.FirstLegend > 0 ? end - 2 * ArrowWidth : end;
        if (x + width > limit) {
            more = true;
            continue;
        }
        series.LegendRect = QRectF(x, pane.TitleRect.top(), width, chart.TitleHeight);
        const auto raise = [&chart, index, at = series.LegendRect.center()](auto event) {
            TSubGraphic* clicked = chart.Pane(index);
            if (!clicked) return;
            chart.ActivePaneIndex = index;  // in a low pane the title reaches into the next one
            clicked = &chart.TopPane(*clicked);
            if (TSeries* found = clicked->SeriesAtPoint(at)) Raise(chart.Events.*event, *clicked, *found);
        };
        chart.HotAreas.push_back({series.LegendRect, [raise] { raise(&TChartEvents::OnSeriesLegendClick); },
                                  [raise](const QPointF&) { raise(&TChartEvents::OnSeriesLegendMenu); }});
        x += width + Gap;
    }
    const QRectF right(end - ArrowWidth, pane.TitleRect.top(), ArrowWidth, chart.TitleHeight);
    if (pane.FirstLegend > 0) PaintArrow(graphic, chart, index, right.translated(-ArrowWidth, 0), -1);
    if (more) PaintArrow(graphic, chart, index, right, 1);
}

/// Paints a text of the formula at the right end of the title: the first one whose value at the bar is -1.
void PaintVerdict(controls::TXGraphic& graphic, const TChart& chart, const TSubGraphic& pane, int bar) {
    for (const auto& series : pane.Series) {
        const auto* text = dynamic_cast<const controls::TDrawTextSeries*>(series.get());
        if (!text || bar >= text->GetCount() || text->ValueFromNewest(bar) != -1) continue;
        QFont font = TitleFont(chart);
        font.setBold(true);
        const auto prepared = TTextFont::Get(font);
        const double x = RightEnd(chart, pane) - 10 - prepared->Width(text->Text);
        graphic.TextOutAt(*prepared, text->Text, {x, pane.TitleRect.top()}, text->Color);
        return;
    }
}

}  // namespace

QString LegendText(const TSingleSeries& series, int bar, int decimals) {
    const QString name = series.Name.trimmed().toUpper();
    for (int i = std::max(bar, 0); i < series.GetCount(); ++i) {
        const double value = series.ValueFromNewest(i);
        if (controls::HasValue(value))
            return name + QStringLiteral(": ") + foundation::FixedText(value, decimals);
    }
    return name + QStringLiteral(": ");
}

void PaintPaneTitles(controls::TXGraphic& graphic, TChart& chart) {
    if (chart.TitleHeight < 10) return;
    const auto font = TTextFont::Get(TitleFont(chart));
    for (int i = 0; i < int(chart.Panes.size()); ++i) {
        TSubGraphic& pane = chart.TopPane(*chart.Panes[size_t(i)]);
        const QRectF& title = pane.TitleRect;
        if (title.height() > pane.OuterRect.height()) continue;
        const QString text = font->Elided(pane.Title(), int(title.width()) - 6, Qt::ElideRight);
        const QRectF caption(title.left() + 2, title.top(), font->Width(text), chart.TitleHeight);
        graphic.TextOutAt(*font, text, caption.topLeft(), chart.Look.TitleFont.Color);
        const auto raise = [&chart, i](TChartEvents::TPane TChartEvents::*event) {
            TSubGraphic* clicked = chart.Pane(i);
            if (!clicked) return;
            chart.ActivePaneIndex = i;
            Raise(chart.Events.*event, *clicked);
        };
        chart.HotAreas.push_back({caption,
                                  [raise] { raise(&TChartEvents::OnIndicatorMenu); },
                                  [raise](const QPointF&) { raise(&TChartEvents::OnNextIndicator); },
                                  {},
                                  HoverFrame(chart, caption.adjusted(-2, 0, 2, 0))});
        PlaceLegends(graphic, chart, i, caption.right() + Gap);
    }
}

void PaintLegends(controls::TXGraphic& graphic, const TChart& chart) {
    if (chart.TitleHeight < 10 || chart.CodeText.isEmpty()) return;
    const int bar = LegendBar(chart);
    for (const auto& main : chart.Panes) {
        const TSubGraphic& pane = chart.TopPane(*main);
        const double top = pane.TitleRect.top();
        if (main->SignalPane) {
            PaintSignalLegend(graphic, chart, pane, bar, TitleFont(chart));
            continue;
        }
        for (const TSeries* series : pane.LegendSeries()) {
            if (series->LegendRect.isEmpty()) continue;
            const auto font = TTextFont::Get(TitleFont(chart, !series->Visible));
            const auto& single = static_cast<const TSingleSeries&>(*series);
            const QString text = LegendText(single, bar, LegendDecimals(chart, pane, single));
            graphic.TextOutAt(*font, text, {series->LegendRect.left(), top}, series->Color);
        }
        PaintVerdict(graphic, chart, pane, bar);
    }
}

QRegion LegendArea(const TChart& chart) {
    QRegion area;
    if (chart.TitleHeight < 10) return area;
    for (const auto& pane : chart.Panes)
        area += pane->TitleRect.toAlignedRect();
    return area;
}

}  // namespace kline
