#include "intraday/chart/SlotGraphic.h"

#include "controls/chart/PageMarks.h"
#include "intraday/chart/ChartPainters.h"

namespace intraday {

void TSlotGraphic::PaintBuffer(controls::TXGraphic& graphic) {
    chart_.Layout(size());
    PaintAxes(graphic, chart_);
    if (!chart_.IsEmpty()) PaintSeries(graphic, chart_);
    PaintExtras(graphic, chart_);
    PaintCornerMark(graphic, chart_);
    controls::PaintOwnCodeMark(graphic, chart_, chart_.OwnCode, chart_.Events.OnOwnCodeClick);
    // There may now be another minute under a crosshair that hasn't moved.
    if (chart_.CrosshairShown) chart_.TellCursor();
}

std::optional<controls::TCrosshair> TSlotGraphic::LayoutCrosshair() {
    return intraday::LayoutCrosshair(chart_);
}

QRegion TSlotGraphic::LayoutScreen() {
    return TSurfaceCanvas::LayoutScreen() + ValueTextsRect(chart_).toAlignedRect() +
           controls::ActiveMarkRect(chart_);
}

void TSlotGraphic::PaintScreen(controls::TXGraphic& graphic) {
    if (!chart_.IsEmpty()) {
        const int slot = chart_.SlotUnderMouse();
        PaintValueTexts(graphic, chart_, slot < 0 ? chart_.ValueCount() - 1 : slot);
    }
    controls::PaintActiveMark(graphic, chart_);
    TSurfaceCanvas::PaintScreen(graphic);
}

}  // namespace intraday
