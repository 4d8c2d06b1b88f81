#include "kline/BaseGraphic.h"

#include "kline/labels/PaneTitles.h"
#include "kline/labels/SignalLabels.h"
#include "kline/labels/TitleLine.h"
#include "kline/painters/Axes.h"
#include "kline/painters/Crosshair.h"
#include "kline/painters/SeriesPainters.h"
#include "kline/strips/Strips.h"
#include "kline/tools/DrawLinePalette.h"

namespace kline {

TXBaseGaphic::TXBaseGaphic(QWidget* parent) : TSurfaceCanvas(parent) {
    Chart.Drawing->AskText = [this](const QColor& color) { return AskCalloutText(this, color); };
    Chart.Drawing->OnChange = [this] { Redraw(); };
}

void TXBaseGaphic::PaintBuffer(controls::TXGraphic& graphic) {
    Chart.Layout(size());
    PaintAxes(graphic, Chart);
    PaintTopStrip(graphic, Chart);
    PaintStrips(graphic, Chart);
    if (!Chart.CodeText.isEmpty()) {
        PaintTitleLine(graphic, Chart);
        PaintPaneTitles(graphic, Chart);
        PaintPanes(graphic, Chart);
        PaintSignalTexts(graphic, Chart);
        PaintTradeMarks(graphic, Chart);
        PaintDrawings(graphic, Chart);
    }
    Chart.Repaint = ERepaint::Nothing;
    // Live bars and scrolling can bring another bar under a crosshair that doesn't move.
    QMetaObject::invokeMethod(
        this, [this] { Chart.TellCursorBar(); }, Qt::QueuedConnection);
}

std::optional<controls::TCrosshair> TXBaseGaphic::LayoutCrosshair() {
    return kline::LayoutCrosshair(Chart);
}

QRegion TXBaseGaphic::LayoutScreen() {
    return TSurfaceCanvas::LayoutScreen() + LegendArea(Chart) + CountdownArea(Chart);
}

void TXBaseGaphic::PaintScreen(controls::TXGraphic& graphic) {
    PaintLegends(graphic, Chart);
    PaintCountdown(graphic, Chart);
    TSurfaceCanvas::PaintScreen(graphic);
}

}  // namespace kline
