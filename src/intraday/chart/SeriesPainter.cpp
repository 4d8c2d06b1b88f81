#include "controls/TextFont.h"
#include "foundation/Texts.h"
#include "intraday/chart/ChartPainters.h"
#include "intraday/ChartTexts.h"
#include "pages/LiveWatch.h"

namespace intraday {

using controls::ESeriesKind;
using controls::HasValue;
using controls::TSeriesPlot;
using controls::TTextFont;
using controls::TXGraphic;
using EType = TDailySubGraphic::EType;

namespace {

constexpr int PaleAlpha = 150;    // for the one of two codes that isn't in front
constexpr int BehindAlpha = 130;  // for panes that are painted behind the price
constexpr QColor TagGround{76, 115, 131};

/// Paints the lines of one code in one pane.
class TPanePainter {
public:
    TPanePainter(TXGraphic& graphic, const TSlotChart& chart, const TDailySubGraphic& pane, bool compared)
        : graphic_(graphic),
          chart_(chart),
          pane_(pane),
          minutes_((compared ? chart.Compared : chart.Main).Minutes.Records()),
          alpha_(compared != chart.CompareShown ? PaleAlpha
                 : pane.IsBehindPrice()         ? BehindAlpha
                                                : 255) {}

    void Paint() {
        if (pane_.Type == EType::Averages) return PaintPairs();
        for (const int layer : {0, 1, 2}) {
            for (const auto& series : pane_.Series) {
                const auto* line = dynamic_cast<const TDailySeries*>(series.get());
                if (line && line->Visible && LayerOf(*line) == layer) PaintSeries(*line);
            }
        }
    }

private:
    static bool IsSticks(const TDailySeries& series) {
        return series.DrawnKind() == ESeriesKind::LineSticks ||
               series.DrawnKind() == ESeriesKind::ColorSticks;
    }
    /// Sticks are painted first and the price last, so that nothing hides the price.
    static int LayerOf(const TDailySeries& series) {
        return IsSticks(series) ? 0 : series.Line == ELine::Last ? 2 : 1;
    }
    QColor Ink(QColor color) const {
        color.setAlpha(alpha_);
        return color;
    }

    void PaintSeries(const TDailySeries& series) {
        if (pane_.Type == EType::Tendency) return PaintTendency(series);
        TSeriesPlot plot = chart_.Slots.Plot(series.Values.Values(), pane_.AxisOf(series));
        if (!IsSticks(series)) {
            graphic_.SetGdiPlus(true);
            graphic_.SetSmoothing(true);
            graphic_.Alpha = alpha_;
            graphic_.SetPenColor(series.Color);
            const int first = plot.First, last = plot.Last;
            std::vector<int> starts = chart_.LineStarts();
            starts.push_back(series.GetCount());
            for (size_t i = 1; i < starts.size(); ++i) {
                plot.First = std::max(first, starts[i - 1]);
                plot.Last = std::min(last, starts[i] - 1);
                if (plot.First <= plot.Last) plot.PaintLine(graphic_, TSeriesPlot::EGaps::Join);
            }
            graphic_.Alpha = 255;
            graphic_.SetSmoothing(false);
            graphic_.SetGdiPlus(false);
        } else if (series.DrawnKind() == ESeriesKind::ColorSticks) {
            PaintTwoColours(plot, [this](int i) {
                const TDailyCARecord minute =
                    i < int(minutes_.size()) ? minutes_[size_t(i)] : TDailyCARecord();
                return !HasValue(minute.Bid) || minute.Last - minute.Bid > minute.Ask - minute.Last;
            });
        } else if (series.Line == ELine::Macd) {
            PaintTwoColours(plot, [&](int i) { return plot.Values[size_t(i)] > 0; });
        } else {
            plot.PaintSticks(graphic_, Ink(series.Color), Ink(series.Color), [](int) { return true; });
        }
    }

    void PaintTwoColours(const TSeriesPlot& plot, const std::function<bool(int)>& isUp) {
        plot.PaintSticks(graphic_, Ink(chart_.Look.Buybigsellcolor), Ink(chart_.Look.Sellbigbuycolor), isUp);
    }

    /// Paints sticks that begin at the reference price of the price pane, up to a quarter of its height.
    void PaintTendency(const TDailySeries& series) {
        const TDailySubGraphic& price = chart_.TopPane(*chart_.PricePane());
        if (!price.RefPrice) return;
        const double reach = 2 * std::max(std::abs(pane_.Left.Max), std::abs(pane_.Left.Min));
        const double middle = price.Left.ValueToY(*price.RefPrice);
        const double rows = price.PlotRect.height() / 2;
        controls::TValueAxis axis;
        axis.Max = reach;
        axis.Min = -reach;
        axis.SetRows(middle - rows, middle + rows);
        const TSeriesPlot plot = chart_.Slots.Plot(series.Values.Values(), axis);
        PaintTwoColours(plot, [&](int i) { return plot.Values[size_t(i)] > 0; });
    }

    /// Paints vertical lines between a short and a long average.
    void PaintPairs() {
        if (pane_.Series.size() < 2) return;
        const auto* first = dynamic_cast<const TDailySeries*>(pane_.Series[0].get());
        const auto* second = dynamic_cast<const TDailySeries*>(pane_.Series[1].get());
        if (!first || !second || first->GetCount() != second->GetCount()) return;
        TSeriesPlot plot = chart_.Slots.Plot(first->Values.Values(), pane_.Left);
        const std::span<const double> longs = second->Values.Values();
        plot.Bases = longs;
        plot.PaintSticks(graphic_, Ink(QColor(0, 128, 0)), Ink(QColor(255, 0, 0)),
                         [&](int i) { return longs[size_t(i)] >= plot.Values[size_t(i)]; });
    }

    TXGraphic& graphic_;
    const TSlotChart& chart_;
    const TDailySubGraphic& pane_;
    std::span<const TDailyCARecord> minutes_;
    int alpha_;
};

/// Paints a tag with the newest price beside its minute.
void PaintPriceTag(TXGraphic& graphic, const TSlotChart& chart) {
    const TDailySubGraphic& pane = chart.TopPane(*chart.PricePane());
    const auto shown = std::find_if(pane.Series.begin(), pane.Series.end(),
                                    [](const auto& series) { return series->Visible; });
    const auto* line = shown == pane.Series.end() ? nullptr : dynamic_cast<const TDailySeries*>(shown->get());
    if (!line || line->GetCount() == 0) return;
    const double price = line->ValueFromNewest(0);
    if (!HasValue(price)) return;
    controls::TChartTag tag{PaneValueText(chart, pane, price),
                            QFont(chart.Look.GridYFont, 9),
                            TagGround,
                            chart.Look.SMouseColor,
                            {}};
    tag.Fit();
    const double newest = chart.Slots.SlotToX(line->GetCount() - 1);
    const double y = pane.Left.ValueToY(price);
    // The tag is on the left of its minute if it would cover the scale.
    const bool fitsBehind = newest + 3 + tag.Rect.width() <= pane.PlotRect.right();
    const double x = fitsBehind ? newest + 3 : std::max(newest - 3 - tag.Rect.width(), 0.0);
    const bool fitsBelow = y + tag.Rect.height() <= pane.PlotRect.bottom();
    tag.Rect.moveTopLeft({x, std::round(fitsBelow ? y : y - tag.Rect.height())});
    graphic.SetPenColor(chart.Look.SMouseColor);
    tag.Paint(graphic);
}

void PaintTitle(TXGraphic& graphic, TSlotChart& chart) {
    const QRectF& plot = chart.PricePane()->PlotRect;
    const bool compares = chart.PricePane()->Overlay != nullptr;
    const QFont plain(chart.Look.CaptionFont, std::max(chart.Look.CaptionFontSize, 1));
    double x = std::max(plot.left(), 22.0);
    const auto write = [&](const QString& text, bool behind, const QColor& color) {
        QFont font = plain;
        font.setUnderline(behind);
        const auto prepared = TTextFont::Get(font);
        const QRectF area(x, 3, prepared->Width(text), prepared->Height());
        graphic.TextOutAt(*prepared, text, area.topLeft(), color);
        x = area.right();
        return area;
    };
    const auto area = [&](const QRectF& rect, bool compared) {
        chart.HotAreas.push_back({rect, [&chart, compared] {
                                      if (chart.Events.OnTitleClick) chart.Events.OnTitleClick(compared);
                                  }});
    };
    if (!chart.Hint.isEmpty()) {
        const auto small = TTextFont::Get(QFont(chart.Look.CaptionFont, 8));
        const double left = 22;  // right of the own-code mark
        if (left + small->Width(chart.Hint) < x)
            graphic.TextOutAt(*small, chart.Hint, {left, 4}, chart.Look.timefontColor);
    }
    // Of two compared codes, the underlined one can be brought to the front with a click.
    QColor ink = chart.Look.FCaptionColor;
    if (chart.IsLost) ink.setAlpha(pages::StaleAlpha);
    area(write(chart.Main.Title, compares && chart.CompareShown, ink), false);
    const QString& note = chart.IsLost ? Text(daily::ConnectionLost) : chart.Note;
    if (!note.isEmpty()) graphic.TextOutAt(*TTextFont::Get(plain), note, {x + 10, 3}, QColor(255, 255, 0));
    if (!compares) return;
    write(QStringLiteral(" - "), false, ink);
    area(write(chart.Compared.Title, !chart.CompareShown, TDailySubGraphic::ComparedColor), true);
}

void PaintMarkers(TXGraphic& graphic, TSlotChart& chart) {
    const QRectF& plot = chart.PricePane()->PlotRect;
    int slot = -1, below = 0, above = 0;
    for (const TMarker& marker : chart.Markers) {
        if (marker.Slot < 0 || marker.Slot >= chart.ValueCount() || marker.Kind < 0 || marker.Kind > 2)
            continue;
        if (std::exchange(slot, marker.Slot) != marker.Slot) below = above = 0;
        const double x = std::round(chart.Slots.SlotToX(marker.Slot)) - 2;
        const double y = marker.Kind == 0 ? plot.bottom() - 6 - 4 * below++ : plot.top() + 2 + 4 * above++;
        graphic.SetBrushColor(marker.Kind == 2 ? QColor(255, 128, 64) : QColor(Qt::white));
        const QPointF diamond[] = {{x, y + 2}, {x + 2, y}, {x + 4, y + 2}, {x + 2, y + 4}};
        const QPointF triangle[] = {{x + 2, y}, {x + 4, y + 4}, {x, y + 4}};
        graphic.SetPenColor(Qt::white);
        if (marker.Kind == 0) graphic.FillPolygon(diamond);
        if (marker.Kind == 1) graphic.FillPolygon(triangle);
        if (marker.Kind == 2) graphic.DrawEllipse({x, y, 4, 4});
        if (!marker.Text.isEmpty())
            chart.HotAreas.push_back({QRectF(x - 1, y - 1, 6, 6), {}, {}, marker.Text});
    }
}

/// Marks breaks in trading with two strokes through the lower edge.
void PaintBreaks(TXGraphic& graphic, const TSlotChart& chart) {
    const double bottom = chart.Frame.bottom();
    for (const int slot : chart.Breaks()) {
        const double x = std::round(chart.Slots.SlotToX(slot + 0.5));
        const QPointF gap[] = {
            {x - 5, bottom + 4}, {x - 1, bottom - 5}, {x + 5, bottom - 5}, {x + 1, bottom + 4}};
        graphic.SetBrushColor(chart.Look.ColorBackground);
        graphic.SetPenColor(chart.Look.ColorBackground);
        graphic.FillPolygon(gap);
        graphic.SetPenColor(chart.Look.timefontColor);
        graphic.DrawLine(gap[0].x(), gap[0].y(), gap[1].x(), gap[1].y());
        graphic.DrawLine(gap[3].x(), gap[3].y(), gap[2].x(), gap[2].y());
    }
}

void PaintLadder(TXGraphic& graphic, const TSlotChart& chart) {
    quint32 largest = 0;
    for (const TLadderLine& line : chart.Ladder)
        largest = std::max(largest, line.Volume);
    if (largest == 0) return;
    const TDailySubGraphic& pane = chart.TopPane(*chart.PricePane());
    const QRectF& plot = pane.PlotRect;
    const double third = plot.width() / 3, newest = chart.Slots.SlotToX(chart.ValueCount());
    const double x = std::min(newest, plot.right());
    const double scale = (plot.right() > x + third ? third : -third) / largest;
    const int decimals = chart.TopCode().VolumeDecimals;
    const QFont font(QStringLiteral("MS Serif"), 8);
    const auto prepared = TTextFont::Get(font);
    for (const bool bids : {true, false}) {
        const TLadderLine* longest = nullptr;
        for (const TLadderLine& line : chart.Ladder) {
            if (line.IsBid != bids) continue;
            if (!longest || line.Volume > longest->Volume) longest = &line;
            const double y = pane.Left.ValueToY(line.Price);
            if (y < plot.top() || y > plot.bottom()) continue;
            graphic.SetPenColor(bids ? chart.Look.YanColor : chart.Look.YinColor);
            const double end = x + scale * line.Volume;
            graphic.DrawLine(std::min(x, end), y, std::max(x, end), y);
        }
        if (!longest) continue;
        const double y = pane.Left.ValueToY(longest->Price) - prepared->Height() / 2.0;
        const QString text =
            foundation::FixedText(longest->Volume / foundation::PowerOf10(decimals), decimals);
        const double end = x + scale * longest->Volume;
        if (y > plot.top() && y < plot.bottom())
            graphic.TextOutAt(*prepared, text, {scale > 0 ? end + 3 : end - 3 - prepared->Width(text), y},
                              QColor(255, 255, 0));
    }
}

QString ValueText(const TSlotChart& chart, const TDailySeries& series, int slot) {
    if (slot < 0 || slot >= series.GetCount()) return QStringLiteral("0");
    double value = series.Values.GetValue(slot);
    if (!HasValue(value)) return QStringLiteral("--");
    const int priceDecimals = chart.TopCode().PriceDecimals;
    const bool isMacd = series.Line >= ELine::Diff && series.Line <= ELine::Macd;
    if (isMacd) return foundation::FixedText(value / foundation::PowerOf10(priceDecimals), priceDecimals + 1);
    const bool isCount = series.Line == ELine::Volume || series.Line == ELine::OpenInterest;
    if (isCount) value /= foundation::PowerOf10(chart.TopCode().VolumeDecimals);
    return foundation::FixedText(value, isCount ? chart.TopCode().VolumeDecimals : 2);
}

}  // namespace

void PaintSeries(TXGraphic& graphic, const TSlotChart& chart) {
    graphic.SetGdiPlus(false);
    // Panes in the same place as the price pane come first, so that they don't hide the price.
    std::vector<const TDailySubGraphic*> panes(chart.Panes.begin(), chart.Panes.end());
    std::stable_partition(panes.begin(), panes.end(),
                          [](const TDailySubGraphic* pane) { return pane->IsBehindPrice(); });
    for (const TDailySubGraphic* pane : panes) {
        if (!pane->Visible || pane->PlotRect.isEmpty()) continue;
        graphic.SetClipRect(pane->PlotRect.adjusted(0, -1, 1, 1));
        if (pane->Overlay) TPanePainter(graphic, chart, *pane->Overlay, true).Paint();
        TPanePainter(graphic, chart, *pane, false).Paint();
        graphic.ResetClip();
    }
}

void PaintExtras(TXGraphic& graphic, TSlotChart& chart) {
    if (!chart.PricePane() || chart.IsEmpty()) return;
    if (chart.ShowCaption) PaintTitle(graphic, chart);
    if (chart.Look.NewStyle) PaintBreaks(graphic, chart);
    PaintMarkers(graphic, chart);
    if (chart.ShowLadder) PaintLadder(graphic, chart);
    if (chart.PriceFollow) PaintPriceTag(graphic, chart);
}

void PaintCornerMark(TXGraphic& graphic, TSlotChart& chart) {
    if (!chart.Events.OnCornerClick) return;
    const QRectF area(chart.Size.width() - 14, 0, 14, 13);
    graphic.SetPenColor(QColor(170, 170, 170));
    graphic.DrawFrame(area.adjusted(2, 3, -2, 0));
    if (chart.IsMaximized)
        graphic.DrawFrame(area.adjusted(5, 6, -5, -3));
    else
        graphic.DrawLine(area.left() + 2, 4, area.right() - 2, 4);
    chart.HotAreas.push_back({area,
                              chart.Events.OnCornerClick,
                              {},
                              chart.IsMaximized ? QStringLiteral("还原") : QStringLiteral("最大化")});
}

QRectF ValueTextsRect(const TSlotChart& chart) {
    const TDailySubGraphic* pane = chart.LowerPane();
    if (!pane || !chart.ShowValueTexts) return {};
    const int height = TTextFont::Get(QFont(chart.Look.GridYFont, 9))->Height();
    return QRectF(pane->PlotRect.left() + 1, pane->PlotRect.top() + 1, pane->PlotRect.width() - 1, height);
}

void PaintValueTexts(TXGraphic& graphic, const TSlotChart& chart, int slot) {
    const QRectF area = ValueTextsRect(chart);
    if (area.isEmpty()) return;
    const auto font = TTextFont::Get(QFont(chart.Look.GridYFont, 9));
    TDailySubGraphic& pane = chart.TopPane(*chart.LowerPane());
    double x = area.left() + 2;
    for (const auto& series : pane.Series) {
        auto* line = dynamic_cast<TDailySeries*>(series.get());
        if (!line) continue;
        const QString text = line->Name + QLatin1Char(' ') + ValueText(chart, *line, slot);
        QColor color = line->Color;
        if (line->Line == ELine::Macd && slot >= 0 && slot < line->GetCount())
            color = line->Values.GetValue(slot) > 0 ? QColor(255, 0, 0) : QColor(0, 128, 0);
        if (!line->Visible) color = QColor(110, 110, 110);
        const double width = font->Width(text);
        line->LegendRect = {x, area.top(), width, area.height()};
        if (x + width > area.right()) {
            line->LegendRect = {-1, -1, 0, 0};
            break;
        }
        graphic.FillRect(line->LegendRect.adjusted(-2, 0, 2, 0), QColor(0, 0, 0, 150));
        graphic.TextOutAt(*font, text, {x, area.top()}, color);
        x += width + 10;
    }
}

std::optional<controls::TCrosshair> LayoutCrosshair(const TSlotChart& chart) {
    const int slot = chart.CursorSlot();
    // If the crosshair is off, its value is also shown while the mouse is over a scale.
    TDailySubGraphic* found = chart.PaneAt(
        chart.CrosshairShown ? chart.Cursor : QPointF(chart.Frame.center().x(), chart.Cursor.y()));
    const bool isOff = !chart.CrosshairShown && !chart.Compact && chart.Cursor.x() >= 0;
    if (!found || !chart.HasScale(*found) || chart.IsEmpty() || (slot < 0 && !isOff)) return std::nullopt;
    const TDailySubGraphic& pane = chart.TopPane(*found);
    QFont bold(chart.Look.GridYFont, std::clamp(int(chart.Size.height() * 0.02), 8, 11));
    bold.setBold(true);

    controls::TCrosshair crosshair;
    crosshair.IsOff = isOff;
    crosshair.Point = {std::round(chart.Slots.SlotToX(slot)), chart.Cursor.y()};
    crosshair.Color = chart.Look.SMouseColor;
    const double value = pane.Left.YToValue(chart.Cursor.y());
    crosshair.Value = {PaneValueText(chart, pane, value),
                       QFont(chart.Look.GridYFont, 9),
                       TagGround,
                       chart.Look.SMouseColor,
                       {}};
    if (!isOff) crosshair.Moment = {chart.SlotTime(slot), bold, TagGround, chart.Look.SMouseColor, {}};
    if (pane.HasRightAxis() && !chart.Compact) {
        crosshair.Second = crosshair.Value;
        crosshair.Second.Text = PaneValueText(chart, pane, pane.Right.YToValue(chart.Cursor.y()));
    }
    crosshair.Place(pane.PlotRect, chart.Frame, chart.Size);
    return crosshair;
}

}  // namespace intraday
