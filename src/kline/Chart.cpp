#include "kline/Chart.h"

#include <utility>

#include "controls/XGraphic.h"
#include "foundation/Texts.h"
#include "foundation/TextTables.h"
#include "kline/tools/DrawingMode.h"

namespace kline {

using controls::TSeries;

TChart::TChart() : Drawing(std::make_unique<TDrawingMode>(*this)) {}

TChart::~TChart() = default;

bool TLabelPlaces::Take(const QRectF& place) {
    if (std::any_of(taken_.begin(), taken_.end(),
                    [&](const QRectF& other) { return other.intersects(place); }))
        return false;
    taken_.push_back(place);
    return true;
}

TSubGraphic* TChart::Pane(int index) const {
    return index >= 0 && index < int(Panes.size()) ? Panes[size_t(index)].get() : nullptr;
}

int TChart::PaneIndexAt(const QPointF& point) const {
    const auto found = std::find_if(Panes.begin(), Panes.end(), [&point](const auto& pane) {
        return controls::PointInRect(point, pane->OuterRect);
    });
    return found == Panes.end() ? -1 : int(found - Panes.begin());
}

TSubGraphic& TChart::TopPane(TSubGraphic& pane) const {
    return OverlayOnTop && pane.OverlayPane ? *pane.OverlayPane : pane;
}

TSeries* TChart::LongestSeries() const {
    TSeries* longest = nullptr;
    for (const auto& pane : Panes) {
        TSeries* series = pane->LongestSeries();
        if (series && (!longest || series->GetCount() > longest->GetCount())) longest = series;
    }
    return longest;
}

int TChart::SeriesLength() const {
    // Candles come first, as averages of the trading-system indicator reach beyond the newest bar.
    const TSeries* kLine = Panes.empty() ? nullptr : Panes.front()->KLineSeries();
    const TSeries* longest = kLine ? kLine : LongestSeries();
    return longest ? longest->GetCount() : 0;
}

double TChart::BarToX(double offset) const {
    return Panes.empty() ? 0 : Panes.front()->PlotRect.right() - (offset + RightGap) * BarSpacing;
}

double TChart::XToBarF(double x) const {
    if (Panes.empty() || BarSpacing <= 0) return 0;
    return BarCount - (x - Panes.front()->PlotRect.left()) / BarSpacing - RightGap;
}

int TChart::XToBar(double x) const {
    return int(std::ceil(XToBarF(x)));
}

void TChart::SetCrosshairOn(bool on) {
    if (CrosshairOn == on) return;
    CrosshairOn = on;
    // The pane titles go back to the newest bar, unless the mouse still points at another one.
    if (!on && (!std::exchange(CursorFromMouse, true) || Mouse.x() < 0)) CursorPane = -1;
    MarkForRepaint(ERepaint::Screen);
    Raise(Events.OnCrosshairChange, on);
    TellCursorBar();
}

bool TChart::ShowsCrosshair() const {
    return CrosshairOn && Pane(CursorPane) && CursorPos.y() >= PlotTop() && CursorPos.y() <= PlotBottom();
}

void TChart::MoveCursor(const QPointF& point) {
    const bool shown = ShowsCrosshair();
    PlaceCursorAt(point);
    if (CrosshairOn && ShowsCrosshair() != shown) Raise(Events.OnCrosshairChange, !shown);
}

void TChart::PlaceCursorAt(const QPointF& point) {
    CursorPos = point;
    MarkForRepaint(ERepaint::Screen);
    const int index = PaneIndexAt(point);
    const TSubGraphic* pane = Pane(index);
    const bool beside = !pane || point.x() < pane->PlotRect.left() || point.x() > pane->PlotRect.right();
    CursorPane = beside ? -1 : index;
    if (beside || !controls::PointInRect(point, pane->PlotRect)) return;
    const int bar = XToBar(point.x());
    if (std::exchange(CursorBar, bar) != bar) TellCursorBar();
}

void TChart::TellCursorBar() {
    TSubGraphic* pane = Pane(CursorPane);
    if (CrosshairOn && pane) Raise(Events.OnCursorBar, *pane, std::max(CursorBar, 0) + FirstBar);
}

void TChart::SwapOverlayOrder(TSubGraphic& pane) {
    if (!pane.OverlayPane) return;
    OverlayOnTop = !OverlayOnTop;
    MarkForRepaint(ERepaint::Everything);
    Raise(Events.OnOverlaySwap, pane);
}

void TChart::ZoomIn(int slots) {
    slots = std::max(slots, 1);
    if (Panes.empty() || BarCount <= MinBarCount || BarCount - slots <= RightGap) return;
    BarCount = std::max({BarCount - slots, MinBarCount, 1});
    MarkForRepaint(ERepaint::Everything);
    Raise(Events.OnZoomIn, FirstBar + OldestOffset());
}

void TChart::ZoomOut(int slots) {
    slots = std::max(slots, 1);
    const int length = SeriesLength();
    if (length == 0) return;
    if (length < FirstBar + BarCount) {
        if (Host) Host->RequestMoreBars(slots);
        return;
    }
    const int before = FirstBar;
    if (RightGap >= 2) {
        const int granted = RequestFor(BarCount + slots);
        BarCount += BarCount + slots > length && granted > 0 ? std::min(slots, granted) : slots;
    } else if (slots < FirstBar + 2) {
        FirstBar -= slots;
        BarCount += slots;
    } else {
        BarCount += 2 * FirstBar + 2;
        FirstBar = 0;
        RightGap = 2;
    }
    if (BarCount < 5) BarCount = 6;
    if (FirstBar >= length) FirstBar = 0;
    CursorBar += before - FirstBar;
    MarkForRepaint(ERepaint::Everything);
    Raise(Events.OnZoomOut, FirstBar + OldestOffset());
}

int TChart::RequestFor(int count) {
    const int missing = FirstBar + count - RightGap + SpareBars - SeriesLength();
    return missing > 0 && Host ? Host->RequestMoreBars(missing) : 0;
}

void TChart::ScrollTo(int firstBar) {
    const int length = SeriesLength();
    firstBar = std::clamp(firstBar, NewestFirstBar(), std::max(length - 1, 0));
    if (firstBar == FirstBar) return;
    FirstBar = firstBar;
    RequestForWindow();
    MarkForRepaint(ERepaint::Everything);
}

bool TChart::HasOlderBar() {
    return FirstBar + OldestOffset() + 1 < SeriesLength() || (Host && Host->RequestMoreBars(1) > 0);
}

bool ShowsVolume(const TSubGraphic& pane) {
    const QString volume = foundation::K("str5");
    return !volume.isEmpty() && pane.IndicatorName == volume;
}

bool ShowsPrices(const TSubGraphic& pane, const controls::TValueAxis& axis) {
    return pane.KLineSeries() && &axis == &pane.Left;
}

QString ValueText(const TSubGraphic& pane, const controls::TValueAxis& axis, double value, int decimals) {
    if (ShowsVolume(pane)) return foundation::FixedText(value, pane.VolumeDecimals);
    constexpr double Steps = 20;  // more than any value axis has
    const double span = std::abs(axis.Max - axis.Min);
    if (!ShowsPrices(pane, axis) && span > 0)
        decimals = std::clamp(int(std::ceil(std::log10(Steps / span))), decimals, 12);
    return foundation::FixedText(value, decimals);
}

}  // namespace kline
