#include "controls/TextFont.h"
#include "kline/strips/Strips.h"

namespace kline {

namespace {

/// Slots at the left edge in which no deals are shown.
constexpr int FreeSlots = 9;

QString PriceText(double price) {
    return QString::number(price, 'g', 12);
}

}  // namespace

void PaintTradeMarks(controls::TXGraphic& graphic, TChart& chart) {
    if (!chart.Practice.IsOn || chart.Panes.empty()) return;
    const TSubGraphic& pane = *chart.Panes.front();
    const QRectF& plot = pane.PlotRect;
    const auto font = controls::TTextFont::Get(chart.ValueFont());
    std::vector<TSimTradeRecord>& deals = chart.Common->SimTrades;
    for (size_t i = 0; i < deals.size(); ++i) {
        const TSimTradeRecord& deal = deals[i];
        const int bar = deal.Code == chart.Code ? chart.Bars().FindBarByTime(deal.Time) : -1;
        if (bar < 0) continue;
        const double y = pane.Left.ValueToY(deal.Price);
        if (bar < chart.FirstBar || bar >= chart.FirstBar + chart.BarCount - FreeSlots || y < plot.top() ||
            y > plot.bottom())
            continue;
        const double x = chart.BarToX(bar - chart.FirstBar), part = chart.BodyWidth / 4;
        if (deal.IsMarked) {
            graphic.SetPenColor(Qt::white);
            graphic.DrawLine(plot.left() + 1, y, plot.right() - 1, y);
            graphic.TextOutAt(*font, PriceText(deal.Price),
                              {plot.left() + 2, std::max(y - 1 - font->Height(), plot.top())}, Qt::white);
        }
        const QColor color = deal.IsSell ? QColor(0, 167, 0) : QColor(255, 0, 0);
        graphic.SetPenColor(color);
        if (!deal.IsMarked) graphic.DrawLine(x - 2, y, x + chart.BodyWidth + 2, y);
        graphic.SetGdiPlus(true);
        graphic.SetSmoothing(true);
        graphic.SetBrushColor(color);
        const double radius = std::max(part, 2.0), middle = x + chart.BodyWidth * 0.5;
        const QRectF place(middle - radius, y - radius, 2 * radius, 2 * radius);
        QPainterPath dot;
        dot.addEllipse(place);
        graphic.FillPath(dot);
        graphic.SetGdiPlus(false);
        chart.HotAreas.push_back({place.adjusted(-1, -1, 1, 1), [&chart, &deals, i] {
                                      if (i < deals.size()) deals[i].IsMarked = !deals[i].IsMarked;
                                      chart.MarkForRepaint(ERepaint::Everything);
                                  }});
    }
}

}  // namespace kline
