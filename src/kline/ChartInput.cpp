#include "kline/ChartInput.h"

#include "controls/XGraphic.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"
#include "kline/ChartDrags.h"
#include "kline/tools/DrawingMode.h"

namespace kline {

using controls::PointInRect;
using controls::TPointer;

void TChartInput::Pressed(const TPointer& pointer) {
    chart_.ActivePaneIndex = chart_.PaneIndexAt(pointer.At);
    if (chart_.ActivePaneIndex < 0) return;
    if (!std::exchange(chart_.CursorFromMouse, true)) chart_.MoveCursor(pointer.At);
    barEditor_.Press(pointer.At);
}

std::unique_ptr<controls::TChartDrag> TChartInput::StartDrag(const TPointer& pointer) {
    const TSubGraphic* pane = chart_.Pane(chart_.ActivePaneIndex);
    if (!pane || chart_.CodeText.isEmpty()) return nullptr;
    if (pointer.Button == Qt::RightButton) return MakeScrollDrag(chart_, pointer);
    if (pointer.Button != Qt::LeftButton || !PointInRect(pointer.At, pane->PlotRect)) return nullptr;
    if (!barEditor_.IsOn()) return MakeRangeDrag(chart_, pointer);
    return chart_.ActivePaneIndex == 0 ? barEditor_.StartDrag() : nullptr;  // only the main pane shows prices
}

void TChartInput::Hover(const TPointer& pointer) {
    if (!chart_.CodeText.isEmpty() && !chart_.Panes.empty() && chart_.CursorFromMouse)
        chart_.MoveCursor(pointer.At);
}

void TChartInput::Left() {
    if (!chart_.CrosshairOn && std::exchange(chart_.CursorPane, -1) >= 0)
        chart_.MarkForRepaint(ERepaint::Screen);
}

void TChartInput::Clicking(const TPointer& pointer) {
    if (pointer.Button == Qt::LeftButton)
        Raise(chart_.Events.OnChartClick);
    else
        chart_.SetCrosshairOn(false);
}

void TChartInput::Click(const TPointer& pointer) {
    const TSubGraphic* pane = chart_.Pane(chart_.ActivePaneIndex);
    if (!pane || barEditor_.IsOn() || chart_.Tool || !PointInRect(pointer.At, pane->PlotRect)) return;
    ToggleCrosshair(chart_.ActivePaneIndex, pointer.At);
}

void TChartInput::RightClick(const TPointer& pointer) {
    if (chart_.Pane(chart_.ActivePaneIndex)) Raise(chart_.Events.OnMenu, EChartMenu::Chart, pointer.At);
}

void TChartInput::ToggleCrosshair(int pane, const QPointF& point) {
    if (!chart_.CrosshairOn) {
        chart_.SelectedPaneIndex = pane;
        chart_.MoveCursor(point);
        chart_.SetCrosshairOn(true);
    } else if (chart_.SelectedPaneIndex == pane) {
        chart_.SetCrosshairOn(false);
    } else {
        chart_.SelectedPaneIndex = pane;
    }
}

void TChartInput::WheelStep(bool up) {
    if (chart_.WheelForChange)
        Raise(up ? chart_.Events.OnWheelUp : chart_.Events.OnWheelDown);
    else if (up)
        chart_.ZoomIn(chart_.BarCount / 9);
    else
        chart_.ZoomOut(chart_.BarCount / 9);
}

bool TChartInput::KeyDown(int key, Qt::KeyboardModifiers modifiers) {
    if (!chart_.Active) return false;
    const bool control = modifiers.testFlag(Qt::ControlModifier);
    if (control && (key == Qt::Key_Return || key == Qt::Key_Enter)) {
        Raise(chart_.Events.OnToggle);
        return true;
    }
    if (chart_.Panes.empty() || Drag()) return false;
    if (control && key == Qt::Key_D) {
        chart_.Drawing->ArmCalloutOnce();
        return true;
    }
    if (control && (key == Qt::Key_Up || key == Qt::Key_Equal || key == Qt::Key_Plus)) {
        if (key == Qt::Key_Up) barEditor_.Start();
        return true;
    }
    if (control && chart_.Practice.IsOn && (key == PracticeBuyKey || key == PracticeSellKey)) {
        Raise(chart_.Events.OnPracticeDeal, key == PracticeSellKey);
        return true;
    }
    return (chart_.Tool && chart_.Tool->KeyDown(key)) || (barEditor_.IsOn() && barEditor_.KeyDown(key)) ||
           ChartKey(key, modifiers);
}

bool TChartInput::ChartKey(int key, Qt::KeyboardModifiers modifiers) {
    const int zoom = modifiers.testFlag(Qt::ShiftModifier) ? 30 : chart_.BarCount / 8;
    switch (key) {
        case Qt::Key_Shift:
            if (chart_.Look.SignalStyle < 1 || chart_.Look.SignalStyle > 3) return false;
            chart_.Look.SignalStyle = chart_.Look.SignalStyle % 3 + 1;
            chart_.MarkForRepaint(ERepaint::Everything);
            return true;
        case Qt::Key_Left:
        case Qt::Key_Right: {
            const int direction = key == Qt::Key_Left ? -1 : 1;
            if (chart_.Tool) return true;
            if (chart_.LRMove)
                Scroll(direction);
            else
                StepCursor(direction);
            return true;
        }
        case Qt::Key_Up:
        case Qt::Key_Equal:
        case Qt::Key_Plus:
            chart_.ZoomIn(zoom);
            return true;
        case Qt::Key_Down:
        case Qt::Key_Minus:
            chart_.ZoomOut(zoom);
            return true;
        case Qt::Key_Escape:
            if (!chart_.CrosshairOn) return false;
            chart_.SetCrosshairOn(false);
            return true;
        case Qt::Key_F9:
            if (!chart_.Events.OnPractice) return false;
            Raise(chart_.Events.OnPractice);
            return true;
        default:
            return false;
    }
}

void TChartInput::Scroll(int direction) {
    if (direction > 0 && chart_.FirstBar <= chart_.NewestFirstBar()) {
        foundation::GetDialogs().ShowMessage(foundation::K("str34"));
        return;
    }
    if (direction < 0 && !chart_.HasOlderBar()) return;
    chart_.ScrollTo(chart_.FirstBar - direction);
    Raise(chart_.Events.OnKeyScroll, chart_.FirstBar);
}

void TChartInput::StepCursor(int direction) {
    const int newest = chart_.NewestOffset(), oldest = chart_.OldestOffset();
    int offset = chart_.CursorBar - direction;
    const bool isFirstKey = chart_.CursorFromMouse || !chart_.CrosshairOn;
    if (chart_.Practice.IsOn) {
        // The crosshair stays at the newest visible bar, where practice deals are made; the chart scrolls.
        if (!isFirstKey && chart_.CursorBar == newest && (direction > 0 || chart_.HasOlderBar()))
            chart_.ScrollTo(chart_.FirstBar - direction);
        offset = newest;
    } else if (isFirstKey) {
        // The first key begins at the bar under the mouse, or else at the edge opposite to its direction.
        offset = chart_.XToBar(chart_.CursorPos.x());
        if (offset < newest || offset > oldest) offset = direction < 0 ? newest : oldest;
    }
    if (offset < newest) {
        if (chart_.FirstBar > chart_.NewestFirstBar()) chart_.ScrollTo(chart_.FirstBar - 1);
        offset = newest;
    } else if (offset > oldest) {
        if (!chart_.HasOlderBar()) return;
        chart_.ScrollTo(chart_.FirstBar + 1);
        offset = oldest;
    }
    if (chart_.FirstBar + offset >= chart_.SeriesLength()) return;
    chart_.CursorBar = offset;
    chart_.CursorFromMouse = false;
    chart_.CursorPane = 0;
    chart_.PlaceCursor();
    chart_.MarkForRepaint(ERepaint::Screen);
    if (chart_.CrosshairOn)
        chart_.TellCursorBar();
    else
        chart_.SetCrosshairOn(true);
}

}  // namespace kline
