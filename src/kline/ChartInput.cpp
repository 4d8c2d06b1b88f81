#include "kline/ChartInput.h"

#include "controls/XGraphic.h"
#include "foundation/Dialogs.h"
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

std::optional<double> TChartInput::SplitterY() const {
    return press_ == EPress::Splitter ? std::optional(splitterY_) : std::nullopt;
}

int TChartInput::SplitterAt(const QPointF& point) const {
    for (int i = 0; i + 1 < int(chart_.Panes.size()); ++i) {
        const QRectF& plot = chart_.Panes[size_t(i)]->PlotRect;
        if (point.x() >= plot.left() && point.x() <= plot.right() &&
            std::abs(point.y() - plot.bottom()) <= SplitterReach)
            return i;
    }
    return -1;
}

void TChartInput::MouseDown(Qt::MouseButton button, const QPointF& point) {
    press_ = EPress::None;
    dragged_ = false;
    pressPoint_ = point;
    pressPane_ = chart_.PaneIndexAt(point);
    if (pressPane_ < 0) return;
    if (button == Qt::RightButton) {
        press_ = EPress::Scroll;
        dragStartBar_ = chart_.FirstBar;
    } else if (splitter_ = SplitterAt(point); splitter_ >= 0) {
        press_ = EPress::Splitter;
        splitterY_ = point.y();
    } else if (PointInRect(point, chart_.Panes[size_t(pressPane_)]->PlotRect)) {
        press_ = EPress::Plot;
    }
    if (!chart_.CursorFromMouse) {
        chart_.CursorFromMouse = true;
        Hover(point);
    }
    if (!IsEditingBar()) return;
    for (const THotArea& area : chart_.HotAreas) {
        if (area.Kind != EHotArea::SimulatedHandle || !PointInRect(point, area.Rect)) continue;
        chart_.SelectedHandle = area.Index;
        chart_.Ask(ERepaint::Everything);
        break;
    }
}

void TChartInput::MouseMove(const QPointF& point) {
    if (chart_.CodeText.isEmpty() || chart_.Panes.empty()) return;
    switch (press_) {
        case EPress::None:
            pointer_ = SplitterAt(point) >= 0 ? Qt::SplitVCursor : Qt::ArrowCursor;
            if (chart_.CursorFromMouse) Hover(point);
            break;
        case EPress::Plot:
            if ((point - pressPoint_).manhattanLength() <= ClickReach) return;
            dragged_ = true;
            chart_.SetCrosshairOn(false);
            break;
        case EPress::Scroll:
            if (!PointInRect(point, chart_.Panes[size_t(pressPane_)]->PlotRect)) {
                press_ = EPress::None;
                pointer_ = Qt::ArrowCursor;
                return;
            }
            if (std::abs(point.x() - pressPoint_.x()) <= ClickReach) return;
            dragged_ = true;
            pointer_ = Qt::OpenHandCursor;
            chart_.ScrollTo(dragStartBar_ + int((point.x() - pressPoint_.x()) / (2 * chart_.BodyWidth)));
            break;
        case EPress::Splitter:
            splitterY_ = point.y();
            chart_.Ask(ERepaint::Screen);
            break;
    }
}

void TChartInput::Hover(const QPointF& point) {
    chart_.CursorPos = point;
    chart_.Ask(ERepaint::Screen);
    const int index = chart_.PaneIndexAt(point);
    TSubGraphic* pane = chart_.Pane(index);
    const bool beside = !pane || point.x() < pane->PlotRect.left() || point.x() > pane->PlotRect.right();
    chart_.ActivePane = beside ? -1 : index;
    if (beside || !PointInRect(point, pane->PlotRect)) return;
    const int bar = chart_.XToBar(point.x());
    if (bar == chart_.CursorBar) return;
    chart_.CursorBar = bar;
    Raise(chart_.Events.OnCursorBar, *pane, std::max(bar, 0) + chart_.FirstBar);
}

void TChartInput::MouseUp(Qt::MouseButton button, const QPointF& point, Qt::KeyboardModifiers modifiers,
                          bool click) {
    const EPress press = std::exchange(press_, EPress::None);
    const bool dragged = std::exchange(dragged_, false);
    pointer_ = Qt::ArrowCursor;
    if (press == EPress::Splitter) {
        DropSplitter(point.y());
        return;
    }
    if (button == Qt::LeftButton && click && !dragged) {
        Raise(chart_.Events.OnChartClick);
        if (!ToggleSwitchAt(point)) Click(point);
        return;
    }
    if (button == Qt::LeftButton && IsEditingBar() && dragged) {
        const double value = chart_.Panes.front()->Left.YToValue(point.y());
        SetHandlePrice(value * std::pow(10, chart_.Bars().Decimals));
        return;
    }
    if (button == Qt::RightButton && !dragged) {
        OpenMenu(point);
        return;
    }
    if (dragged) {
        if (press == EPress::Plot && modifiers.testFlag(Qt::ControlModifier)) ZoomToDrag(point);
        chart_.Ask(ERepaint::Screen);
    }
}

bool TChartInput::ToggleSwitchAt(const QPointF& point) {
    for (const THotArea& area : chart_.HotAreas) {
        if (area.Kind == EHotArea::SimulatedHandle || !PointInRect(point, area.Rect)) continue;
        bool& on =
            area.Kind == EHotArea::LastPriceLabel ? SharedChart().LastPriceLine : SharedChart().SignalTexts;
        on = !on;
        chart_.Ask(ERepaint::Everything);
        return true;
    }
    return false;
}

void TChartInput::DropSplitter(double y) {
    chart_.Ask(ERepaint::Screen);
    TSubGraphic* upper = chart_.Pane(splitter_);
    TSubGraphic* lower = chart_.Pane(splitter_ + 1);
    if (!upper || !lower) return;
    const double top = upper->OuterRect.top(), bottom = lower->OuterRect.bottom();
    const double border = std::clamp(y, top + 1, std::max(bottom - 1, top + 1));
    if (border - top <= SmallestUpperPane) return;
    const double height = chart_.Size.height() - chart_.HeaderHeight - chart_.TopMargin;
    upper->HeightPercent = (border - top) / height * 100;
    lower->HeightPercent = (bottom - border) / height * 100;
    chart_.Ask(ERepaint::Everything);
}

void TChartInput::ZoomToDrag(const QPointF& end) {
    if (!QRectF(QPointF(), chart_.Size).contains(end) ||
        std::abs(end.x() - pressPoint_.x()) < ShortestZoomDrag)
        return;
    const int from = chart_.XToBar(pressPoint_.x()), to = chart_.XToBar(end.x());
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
    TSubGraphic* pane = chart_.Pane(pressPane_);
    if (!pane || IsEditingBar()) return;
    TSubGraphic& top = chart_.TopPane(*pane);
    if (controls::TSeries* series = top.SeriesAtPoint(point)) {
        Raise(chart_.Events.OnSeriesLegendClick, top, *series);
        return;
    }
    if (!PointInRect(point, pane->PlotRect)) return;
    if (SelectSeriesNear(*pane, point)) return;
    if (pane->OverlayPane && SelectSeriesNear(*pane->OverlayPane, point)) return;
    ToggleCrosshair(pressPane_, point);
}

void TChartInput::ToggleCrosshair(int pane, const QPointF& point) {
    if (!chart_.CrosshairOn) {
        chart_.SelectedPane = pane;
        Hover(point);
        chart_.SetCrosshairOn(true);
    } else if (chart_.SelectedPane == pane) {
        chart_.SetCrosshairOn(false);
    } else {
        chart_.SelectedPane = pane;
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

void TChartInput::OpenMenu(const QPointF& point) {
    chart_.SetCrosshairOn(false);
    if (TSubGraphic* pane = chart_.Pane(pressPane_)) {
        TSubGraphic& top = chart_.TopPane(*pane);
        if (controls::TSeries* series = top.SeriesAtPoint(point)) {
            Raise(chart_.Events.OnSeriesLegendMenu, top, *series);
            return;
        }
    }
    Raise(chart_.Events.OnChartMenu, point);
}

bool TChartInput::Wheel(int delta) {
    if (!Active) return false;
    // Touch pads report a turn in many small parts.
    wheelTurn_ += delta;
    if (std::abs(wheelTurn_) < WheelStep) return true;
    wheelTurn_ = 0;
    if (WheelForChange)
        Raise(delta > 0 ? chart_.Events.OnWheelUp : chart_.Events.OnWheelDown);
    else if (delta > 0)
        chart_.ZoomIn(chart_.BarCount / 9);
    else
        chart_.ZoomOut(chart_.BarCount / 9);
    return true;
}

bool TChartInput::KeyDown(int key, Qt::KeyboardModifiers modifiers) {
    if (!Active) return false;
    const bool control = modifiers.testFlag(Qt::ControlModifier);
    if (control && (key == Qt::Key_Return || key == Qt::Key_Enter)) {
        Raise(chart_.Events.OnToggle);
        return true;
    }
    if (key == Qt::Key_Backspace) {
        Raise(chart_.Events.OnBackspace);
        return true;
    }
    if (chart_.Panes.empty() || press_ == EPress::Plot) return false;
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
            if (IsEditingBar()) {
                chart_.SelectedHandle = (chart_.SelectedHandle + direction + 4) % 4;
                chart_.Ask(ERepaint::Everything);
            } else if (LRMove) {
                Scroll(direction);
            } else {
                StepCursor(direction);
            }
            return true;
        }
        case Qt::Key_Up:
        case Qt::Key_Equal:
        case Qt::Key_Plus:
            if (control) return true;  // starts the projected bar when released
            if (IsEditingBar())
                NudgeHandle(1);
            else
                chart_.ZoomIn(zoom);
            return true;
        case Qt::Key_Down:
        case Qt::Key_Minus:
            if (IsEditingBar())
                NudgeHandle(-1);
            else
                chart_.ZoomOut(zoom);
            return true;
        case Qt::Key_Escape:
            chart_.SetCrosshairOn(false);
            return true;
        case Qt::Key_Space:
        case Qt::Key_Delete:
            if (!IsEditingBar()) return false;
            EndEditing(key == Qt::Key_Space);
            return true;
        case Qt::Key_F9: {
            TSharedChart& shared = SharedChart();
            shared.SimTradeMode = !shared.SimTradeMode;
            shared.EditingBar = false;
            shared.SimulatedBar.Time = 0;
            chart_.Ask(ERepaint::Everything);
            Raise(chart_.Events.OnToggle);
            return true;
        }
        default:
            return false;
    }
}

void TChartInput::KeyUp(int key, Qt::KeyboardModifiers modifiers) {
    if (Active && key == Qt::Key_Up && modifiers.testFlag(Qt::ControlModifier)) StartEditing();
}

void TChartInput::Scroll(int direction) {
    if (direction > 0 && chart_.FirstBar <= chart_.NewestFirstBar()) {
        foundation::GetDialogs().ShowMessage(foundation::K("str34"));
        return;
    }
    if (direction < 0 && !chart_.HasOlderBar()) return;
    chart_.ScrollTo(chart_.FirstBar - direction);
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
    chart_.ActivePane = 0;
    chart_.PlaceCursor();
    chart_.SetCrosshairOn(true);
    chart_.Ask(ERepaint::Screen);
    Raise(chart_.Events.OnCursorBar, *chart_.Panes.front(), chart_.FirstBar + offset);
}

bool TChartInput::IsEditingBar() const {
    return SharedChart().SimTradeMode && SharedChart().EditingBar;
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
        std::pow(10, chart_.Bars().Decimals) / std::abs(chart_.Panes.front()->Left.Scale());
    SetHandlePrice(prices[chart_.SelectedHandle] + direction * std::ceil(perPixel));
}

}  // namespace kline
