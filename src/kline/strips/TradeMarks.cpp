#include "controls/TextFont.h"
#include "kline/strips/Strips.h"
#include "pages/SharedState.h"

namespace kline {

namespace {

/// Slots at the left end of the window in which no deal is shown.
constexpr int FreeSlots = 9;

QString PriceText(double price) {
    return QString::number(price, 'g', 12);
}

}  // namespace

void PaintTradeMarks(controls::TXGraphic& graphic, TChart& chart) {
    pages::TSharedChart& shared = pages::SharedChart();
    if (!shared.SimTradeMode || chart.Panes.empty()) return;
    const TSubGraphic& pane = *chart.Panes.front();
    const QRectF& plot = pane.PlotRect;
    const auto font = controls::TTextFont::Get(chart.ValueFont());
    for (size_t i = 0; i < shared.SimulatedDeals.size(); ++i) {
        pages::TSimulatedDeal& deal = shared.SimulatedDeals[i];
        deal.Dot = {};
        int bar = chart.Bars().FindBarByTime(deal.BarTime);
        if (bar < 0) continue;
        if (shared.EditingBar) ++bar;
        const double y = pane.Left.ValueToY(deal.Price);
        if (bar < chart.FirstBar || bar >= chart.FirstBar + chart.BarCount - FreeSlots || y < plot.top() ||
            y > plot.bottom())
            continue;
        const double x = chart.BarToX(bar - chart.FirstBar), part = chart.BodyWidth / 4;
        if (deal.Highlighted) {
            graphic.SetPenColor(Qt::white);
            graphic.DrawLine(plot.left() + 1, y, plot.right() - 1, y);
            graphic.TextOutAt(*font, PriceText(deal.Price),
                              {plot.left() + 2, std::max(y - 1 - font->Height(), plot.top())}, Qt::white);
        }
        const QColor color = deal.Sell ? QColor(0, 167, 0) : QColor(255, 0, 0);
        graphic.SetPenColor(color);
        if (!deal.Highlighted) graphic.DrawLine(x - 2, y, x + chart.BodyWidth + 2, y);
        graphic.SetGdiPlus(true);
        graphic.SetSmoothing(true);
        graphic.SetBrushColor(color);
        const double radius = std::max(part, 2.0), middle = x + chart.BodyWidth * 0.5;
        deal.Dot = QRectF(middle - radius, y - radius, 2 * radius, 2 * radius);
        QPainterPath dot;
        dot.addEllipse(deal.Dot);
        graphic.FillPath(dot);
        graphic.SetGdiPlus(false);
        chart.HotAreas.push_back({deal.Dot.adjusted(-1, -1, 1, 1), [&chart, &shared, i] {
                                      if (i < shared.SimulatedDeals.size())
                                          shared.SimulatedDeals[i].Highlighted =
                                              !shared.SimulatedDeals[i].Highlighted;
                                      chart.Ask(ERepaint::Everything);
                                  }});
    }
}

}  // namespace kline
