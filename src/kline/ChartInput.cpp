#include "kline/ChartInput.h"

#include "controls/XGraphic.h"
#include "foundation/Dialogs.h"
#include "foundation/Texts.h"
#include "foundation/TextTables.h"
#include "kline/SharedChart.h"

namespace kline {

using controls::ESeriesKind;
using controls::PointInRect;
using controls::TSingleSeries;

namespace {

constexpr double SplitterReach = 3;  // pixels above and below the border
constexpr double SmallestUpperPane = 49;
constexpr double ShortestZoomDrag = 20;
constexpr double ClickReach = 1;  // further away it is a drag
constexpr double SeriesReach = 3;
constexpr int WheelStep = 120;

}  // namespace

int TChartInput::SplitterAt(const QPointF& point) const {
    for (int i = 0; i + 1 < int(chart_.Panes.size()); ++i) {
        const QRectF& plot = chart_.Panes[size_t(i)]->PlotRect;
        if (point.x() >= plot.left() && point.x() <= plot.right() &&
            std::abs(point.y() - plot.bottom()) <= SplitterReach)
            return i;
    }
    return -1;
}

const THotArea* TChartInput::HotAreaAt(const QPointF& point) const {
    const auto found = std::find_if(chart_.HotAreas.begin(), chart_.HotAreas.end(),
                                    [&point](const THotArea& area) { return PointInRect(point, area.Rect); });
    return found == chart_.HotAreas.end() ? nullptr : &*found;
}

void TChartInput::MouseDown(Qt::MouseButton button, const QPointF& point) {
    chart_.Drag = StartDrag(button, point);
    chart_.ActivePaneIndex = chart_.PaneIndexAt(point);
    TSubGraphic* pane = chart_.Pane(chart_.ActivePaneIndex);
    if (!pane) return;
    if (!chart_.CursorFromMouse) {
        chart_.CursorFromMouse = true;
        Hover(point);
    }
    if (IsEditingBar()) {
        for (int i = 0; i < 4; ++i) {
            const QRectF& handle = chart_.SimHandleRects[size_t(i)];
            if (!handle.isEmpty() && PointInRect(point, handle)) return SelectHandle(i);
        }
    }
    if (chart_.Drag.Kind == EDrag::Tool) chart_.Tool->Press(*pane, point);
}

TDrag TChartInput::StartDrag(Qt::MouseButton button, const QPointF& point) const {
    TDrag drag{.Kind = EDrag::Click,
               .From = point,
               .To = point,
               .Pane = chart_.PaneIndexAt(point),
               .FirstBar = chart_.FirstBar};
    const TSubGraphic* pane = chart_.Pane(drag.Pane);
    if (!pane || HotAreaAt(point)) return drag;
    const int splitter = chart_.Tool ? -1 : SplitterAt(point);
    if (button == Qt::RightButton) {
        drag.Kind = EDrag::Scroll;
    } else if (splitter >= 0) {
        drag.Kind = EDrag::Splitter;
        drag.Pane = splitter;
    } else if (PointInRect(point, pane->PlotRect)) {
        drag.Kind = chart_.Tool && button == Qt::LeftButton ? EDrag::Tool : EDrag::Plot;
    }
    return drag;
}

void TChartInput::MouseMove(const QPointF& point) {
    if (chart_.CodeText.isEmpty() || chart_.Panes.empty()) return;
    TDrag& drag = chart_.Drag;
    drag.To = point;
    if (drag.Kind != EDrag::None && (point - drag.From).manhattanLength() > ClickReach) drag.Moved = true;
    switch (drag.Kind) {
        case EDrag::None:
            pointer_ = !chart_.Tool && SplitterAt(point) >= 0 ? Qt::SplitVCursor : Qt::ArrowCursor;
            if (chart_.CursorFromMouse) Hover(point);
            if (chart_.Tool) chart_.Tool->Move(point);
            break;
        case EDrag::Click:
            break;
        case EDrag::Plot:
            if (drag.Moved) chart_.SetCrosshairOn(false);
            chart_.Ask(ERepaint::Screen);
            break;
        case EDrag::Scroll:
            if (drag.Moved) ScrollDrag(drag);
            break;
        case EDrag::Splitter:
            chart_.Ask(ERepaint::Screen);
            break;
        case EDrag::Tool:
            Hover(point);
            if (chart_.Tool) chart_.Tool->Move(point);
            break;
    }
}

void TChartInput::Hover(const QPointF& point) {
    chart_.CursorPos = point;
    chart_.Ask(ERepaint::Screen);
    const int index = chart_.PaneIndexAt(point);
    const TSubGraphic* pane = chart_.Pane(index);
    const bool beside = !pane || point.x() < pane->PlotRect.left() || point.x() > pane->PlotRect.right();
    chart_.CursorPane = beside ? -1 : index;
    if (beside || !PointInRect(point, pane->PlotRect)) return;
    const int bar = chart_.XToBar(point.x());
    if (std::exchange(chart_.CursorBar, bar) != bar) chart_.TellCursorBar();
}

void TChartInput::ScrollDrag(TDrag& drag) {
    const TSubGraphic* pane = chart_.Pane(drag.Pane);
    if (!pane || !PointInRect(drag.To, pane->PlotRect)) {
        drag.Kind = EDrag::Click;
        pointer_ = Qt::ArrowCursor;
        return;
    }
    pointer_ = Qt::OpenHandCursor;
    chart_.ScrollTo(drag.FirstBar + int((drag.To.x() - drag.From.x()) / (2 * chart_.BodyWidth)));
}

void TChartInput::MouseUp(Qt::MouseButton button, const QPointF& point, Qt::KeyboardModifiers modifiers,
                          bool click) {
    TDrag drag = std::exchange(chart_.Drag, {});
    drag.To = point;
    pointer_ = Qt::ArrowCursor;
    if (drag.Kind == EDrag::None) return;
    chart_.Ask(ERepaint::Screen);
    if (drag.Kind == EDrag::Splitter) {
        DropSplitter(drag.Pane, point.y());
    } else if (drag.Kind == EDrag::Tool) {
        if (chart_.Tool) chart_.Tool->Release(point);
    } else if (!drag.Moved) {
        if (button == Qt::RightButton)
            RightClick(point);
        else if (button == Qt::LeftButton && click)
            Click(point);
    } else if (drag.Kind == EDrag::Plot && button == Qt::LeftButton && chart_.Pane(drag.Pane)) {
        if (IsEditingBar()) {
            const double value = chart_.Panes.front()->Left.YToValue(point.y());
            SetHandlePrice(value * foundation::PowerOf10(chart_.Bars().Decimals));
        } else if (modifiers.testFlag(Qt::ControlModifier)) {
            ZoomToDrag(drag);
        }
    }
}

void TChartInput::DropSplitter(int upperPane, double y) {
    TSubGraphic* upper = chart_.Pane(upperPane);
    TSubGraphic* lower = chart_.Pane(upperPane + 1);
    if (!upper || !lower) return;
    const double top = upper->OuterRect.top(), bottom = lower->OuterRect.bottom();
    const double border = std::clamp(y, top + 1, std::max(bottom - 1, top + 1));
    if (border - top <= SmallestUpperPane) return;
    const double height = chart_.Size.height() - chart_.HeaderHeight - chart_.TopMargin;
    upper->HeightPercent = (border - top) / height * 100;
    lower->HeightPercent = (bottom - border) / height * 100;
    chart_.Ask(ERepaint::Everything);
}

void TChartInput::ZoomToDrag(const TDrag& drag) {
    if (!QRectF(QPointF(), chart_.Size).contains(drag.To) ||
        std::abs(drag.To.x() - drag.From.x()) < ShortestZoomDrag)
        return;
    const int from = chart_.XToBar(drag.From.x()), to = chart_.XToBar(drag.To.x());
    const int bars = std::abs(from - to);
    if (bars < 1) return;
    if (to > from) {
        chart_.ZoomOut(2 * bars);
        return;
    }
    if (bars < chart_.MinBarCount) return;
    const int newest = std::max(chart_.FirstBar + to, 0);
    // Without a free slot the window begins with the bar behind FirstBar.
    if (newest > 0) chart_.RightGap = 0;
    chart_.FirstBar = newest - chart_.NewestOffset();
    chart_.BarCount = bars + 1 + chart_.RightGap;
    chart_.Ask(ERepaint::Everything);
}

void TChartInput::Click(const QPointF& point) {
    Raise(chart_.Events.OnChartClick);
    if (const THotArea* area = HotAreaAt(point)) {
        const auto click = area->Click;  // it may clear the list
        Raise(click);
        return;
    }
    TSubGraphic* pane = chart_.Pane(chart_.ActivePaneIndex);
    if (!pane || IsEditingBar()) return;
    TSubGraphic& top = chart_.TopPane(*pane);
    if (controls::TSeries* series = top.SeriesAtPoint(point)) {
        Raise(chart_.Events.OnSeriesLegendClick, top, *series);
        return;
    }
    if (chart_.Tool || !PointInRect(point, pane->PlotRect)) return;
    if (SelectSeriesNear(*pane, point)) return;
    if (pane->OverlayPane && SelectSeriesNear(*pane->OverlayPane, point)) return;
    ToggleCrosshair(chart_.ActivePaneIndex, point);
}

void TChartInput::RightClick(const QPointF& point) {
    if (chart_.Tool && chart_.Tool->RightClick()) return;
    chart_.SetCrosshairOn(false);
    if (const THotArea* area = HotAreaAt(point)) {
        const auto click = area->RightClick;
        Raise(click, point);
        return;
    }
    TSubGraphic* pane = chart_.Pane(chart_.ActivePaneIndex);
    if (!pane) return;
    TSubGraphic& top = chart_.TopPane(*pane);
    if (controls::TSeries* series = top.SeriesAtPoint(point))
        Raise(chart_.Events.OnSeriesLegendMenu, top, *series);
    else
        Raise(chart_.Events.OnMenu, EChartMenu::Chart, point);
}

void TChartInput::ToggleCrosshair(int pane, const QPointF& point) {
    if (!chart_.CrosshairOn) {
        chart_.SelectedPaneIndex = pane;
        Hover(point);
        chart_.SetCrosshairOn(true);
    } else if (chart_.SelectedPaneIndex == pane) {
        chart_.SetCrosshairOn(false);
    } else {
        chart_.SelectedPaneIndex = pane;
    }
}

bool TChartInput::SelectSeriesNear(TSubGraphic& pane, const QPointF& point) {
    const int bar = chart_.FirstBar + chart_.XToBar(point.x());
    for (const auto& series : pane.Series) {
        const ESeriesKind kind = series->DrawnKind();
        if (!series->Visible || (kind != ESeriesKind::Line && kind != ESeriesKind::DashedLine)) continue;
        const auto& line = static_cast<const TSingleSeries&>(*series);
        if (bar < 0 || bar >= line.GetCount()) continue;
        const double value = line.ValueFromNewest(bar);
        if (!controls::HasValue(value) ||
            std::abs(pane.AxisOf(line).ValueToY(value) - point.y()) > SeriesReach)
            continue;
        for (const auto& any : chart_.Panes) {
            for (TSubGraphic* each : {any.get(), any->OverlayPane.get()}) {
                if (!each) continue;
                for (const auto& other : each->Series)
                    other->Selected = other == series;
            }
        }
        chart_.Ask(ERepaint::Everything);
        Raise(chart_.Events.OnSeriesSelect, pane, *series);
        return true;
    }
    return false;
}

bool TChartInput::Wheel(int delta) {
    if (!chart_.Active) return false;
    // Touch pads report a turn in many small parts.
    wheelTurn_ += delta;
    if (std::abs(wheelTurn_) < WheelStep) return true;
    wheelTurn_ = 0;
    if (chart_.WheelForChange)
        Raise(delta > 0 ? chart_.Events.OnWheelUp : chart_.Events.OnWheelDown);
    else if (delta > 0)
        chart_.ZoomIn(chart_.BarCount / 9);
    else
        chart_.ZoomOut(chart_.BarCount / 9);
    return true;
}

bool TChartInput::KeyDown(int key, Qt::KeyboardModifiers modifiers) {
    if (!chart_.Active) return false;
    const bool control = modifiers.testFlag(Qt::ControlModifier);
    if (control && (key == Qt::Key_Return || key == Qt::Key_Enter)) {
        Raise(chart_.Events.OnToggle);
        return true;
    }
    if (key == Qt::Key_Backspace) {
        Raise(chart_.Events.OnBackspace);
        return true;
    }
    if (chart_.Panes.empty() || chart_.Drag.Kind == EDrag::Plot) return false;
    if (control && (key == Qt::Key_Up || key == Qt::Key_Equal || key == Qt::Key_Plus))
        return true;  // Ctrl+Up starts the projected bar when released
    if (chart_.Tool && (key == Qt::Key_Escape || key == Qt::Key_Delete)) {
        chart_.Tool->KeyDown(key);
        return true;
    }
    return (IsEditingBar() && EditingKey(key)) || ChartKey(key, modifiers);
}

bool TChartInput::ChartKey(int key, Qt::KeyboardModifiers modifiers) {
    const int zoom = modifiers.testFlag(Qt::ShiftModifier) ? 30 : chart_.BarCount / 8;
    switch (key) {
        case Qt::Key_Shift:
            if (chart_.Look.SignalStyle < 1 || chart_.Look.SignalStyle > 3) return false;
            chart_.Look.SignalStyle = chart_.Look.SignalStyle % 3 + 1;
            chart_.Ask(ERepaint::Everything);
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
            ToggleSimTradeMode();
            return true;
        default:
            return false;
    }
}

void TChartInput::KeyUp(int key, Qt::KeyboardModifiers modifiers) {
    if (chart_.Active && key == Qt::Key_Up && modifiers.testFlag(Qt::ControlModifier)) StartEditing();
}

void TChartInput::ToggleSimTradeMode() {
    TSharedChart& shared = SharedChart();
    if (chart_.Collapsed && !shared.SimTradeMode) return;
    shared.SimTradeMode = !shared.SimTradeMode;
    shared.EditingBar = false;
    shared.SimulatedBar.Time = 0;
    chart_.Collapsed = !chart_.Collapsed;
    chart_.Ask(ERepaint::Everything);
    Raise(chart_.Events.OnToggle);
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
    if (chart_.CursorFromMouse || !chart_.CrosshairOn) {
        // The first key puts the crosshair on the bar under the pointer, or on the end that it comes from.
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
    chart_.Ask(ERepaint::Screen);
    if (chart_.CrosshairOn)
        chart_.TellCursorBar();
    else
        chart_.SetCrosshairOn(true);
}

bool TChartInput::IsEditingBar() const {
    return SharedChart().SimTradeMode && SharedChart().EditingBar;
}

bool TChartInput::EditingKey(int key) {
    switch (key) {
        case Qt::Key_Left:
            SelectHandle((chart_.SelectedHandle + 3) % 4);
            return true;
        case Qt::Key_Right:
            SelectHandle((chart_.SelectedHandle + 1) % 4);
            return true;
        case Qt::Key_Up:
        case Qt::Key_Equal:
        case Qt::Key_Plus:
            NudgeHandle(1);
            return true;
        case Qt::Key_Down:
        case Qt::Key_Minus:
            NudgeHandle(-1);
            return true;
        case Qt::Key_Space:
        case Qt::Key_Delete:
            EndEditing(key == Qt::Key_Space);
            return true;
        default:
            return false;
    }
}

void TChartInput::SelectHandle(int handle) {
    chart_.SelectedHandle = handle;
    chart_.Ask(ERepaint::Everything);
}

void TChartInput::StartEditing() {
    TSharedChart& shared = SharedChart();
    const datacenter::TKLineBar* bar = chart_.Bars().Bar(chart_.FirstBar);
    if (!shared.SimTradeMode || shared.EditingBar || !bar) return;
    shared.SimulatedBar = *bar;
    shared.SimulatedBar.Time += quint32(shared.PeriodSeconds);
    shared.SimulatedBar.Open = shared.SimulatedBar.High = shared.SimulatedBar.Low = bar->Close;
    shared.SimulatedPosition = chart_.FirstBar;
    shared.EditingBar = true;
    chart_.SelectedHandle = 3;
    chart_.Ask(ERepaint::Everything);
    if (chart_.Host) chart_.Host->SimulatedBarChanged();
}

void TChartInput::EndEditing(bool keepBar) {
    SharedChart().EditingBar = false;
    if (!keepBar) SharedChart().SimulatedBar.Time = 0;
    chart_.Ask(ERepaint::Everything);
    if (chart_.Host) chart_.Host->SimulatedBarChanged();
}

void TChartInput::SetHandlePrice(double scaledPrice) {
    datacenter::TKLineBar& bar = SharedChart().SimulatedBar;
    qint32* const prices[] = {&bar.Open, &bar.High, &bar.Low, &bar.Close};
    *prices[chart_.SelectedHandle] = qint32(std::lrint(std::clamp(scaledPrice, -2e9, 2e9)));
    bar.Low = std::min({bar.Low, bar.Open, bar.Close});
    bar.High = std::max({bar.High, bar.Open, bar.Close});
    chart_.Ask(ERepaint::Everything);
    if (chart_.Host) chart_.Host->SimulatedBarChanged();
}

void TChartInput::NudgeHandle(int direction) {
    if (chart_.FirstBar != SharedChart().SimulatedPosition) {
        EndEditing(true);
        return;
    }
    const datacenter::TKLineBar& bar = SharedChart().SimulatedBar;
    const qint32 prices[] = {bar.Open, bar.High, bar.Low, bar.Close};
    const double perPixel =
        foundation::PowerOf10(chart_.Bars().Decimals) / std::abs(chart_.Panes.front()->Left.Scale());
    SetHandlePrice(prices[chart_.SelectedHandle] + direction * std::ceil(perPixel));
}

}  // namespace kline
