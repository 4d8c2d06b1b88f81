#include "intraday/chart/SlotChart.h"

#include "controls/TextFont.h"

namespace intraday {

using controls::TTextFont;
using EType = TDailySubGraphic::EType;

namespace {

constexpr int CaptionStrip = 3;  // free rows at the top of each pane
constexpr int ScaleWidth = 80, SmallScaleWidth = 50;

}  // namespace

TDailySubGraphic* TSlotChart::LowerPane() const {
    const auto found = std::find_if(Panes.begin(), Panes.end(), [](const TDailySubGraphic* pane) {
        return pane->Type == EType::Lower && pane->Visible;
    });
    return found == Panes.end() ? nullptr : *found;
}

TDailySubGraphic* TSlotChart::Find(const QString& caption) const {
    const auto found = std::find_if(Panes.begin(), Panes.end(),
                                    [&](const TDailySubGraphic* pane) { return pane->Caption == caption; });
    return found == Panes.end() ? nullptr : *found;
}

TDailySubGraphic* TSlotChart::PaneAt(const QPointF& point) const {
    for (TDailySubGraphic* pane : Panes) {
        if (pane->Visible && !pane->IsBehindPrice() && pane->PlotRect.contains(point)) return pane;
    }
    return nullptr;
}

QFont TSlotChart::TimeFont() const {
    return QFont(Look.GridXFont, std::clamp(int(Size.height() * 0.03), 7, 9));
}

void TSlotChart::Layout(const QSizeF& size) {
    Size = size;
    HotAreas.clear();
    Splitters.clear();
    const QFont titleFont(Look.CaptionFont, std::max(Look.CaptionFontSize, 1));
    TitleHeight = ShowCaption ? TTextFont::Get(titleFont)->Height() + 6 : 10;
    TimeAxisHeight = TTextFont::Get(TimeFont())->Height() + 4;
    for (TDailySubGraphic* pane : Panes)
        PlacePane(*pane);
    Frame = {};
    for (const TDailySubGraphic* pane : Panes) {
        if (pane->Visible && !pane->IsBehindPrice()) Frame |= pane->PlotRect;
    }
    if (!PricePane()) return;

    const QRectF& plot = PricePane()->PlotRect;
    const TWindow window = Window();
    Slots = {plot.left(), plot.right(), double(window.First), double(window.Last - window.First)};
    PrepareScales();
    for (TDailySubGraphic* pane : Panes)
        FitScales(*pane);
    if (const TDailySubGraphic* lower = LowerPane()) {
        Splitters.push_back({QRectF(plot.left(), plot.bottom() - 2, plot.width(),
                                    std::max(lower->PlotRect.top() - plot.bottom() + 4, 0.0)),
                             [this](double y) { MoveSplitter(y); }});
    }
}

void TSlotChart::PlacePane(TDailySubGraphic& pane) {
    const TDailySubGraphic& price = *PricePane();
    const double room = std::max(Size.height() - TitleHeight, 1.0);
    const bool hasLower = LowerPane() != nullptr;
    const auto share = [&](const TDailySubGraphic& one) {
        return std::round(room * std::clamp(one.HeightPercent, 1.0, 100.0) / 100);
    };
    const double priceHeight = hasLower ? share(price) : room;
    const bool isLower = pane.Type == EType::Lower;
    const double top = isLower ? TitleHeight + priceHeight : TitleHeight;
    const double bottom = isLower ? std::max(Size.height(), top) : top + priceHeight;
    pane.OuterRect = {0, top, Size.width(), bottom - top};

    // In a narrow page, the scales get narrower to leave room for the lines.
    const double column = std::min<double>(Compact ? SmallScaleWidth : ScaleWidth, Size.width() / 5);
    const bool atLeft = Compact || Look.axisright != 1, atRight = !Compact && Look.axisright != 0;
    const double left = BoardRoom + (atLeft ? column : 2),
                 right = Size.width() - (atRight ? std::min(column, 60.0) : 6);
    const double axis = isLower || !hasLower ? TimeAxisHeight : 0;
    pane.PlotRect = QRectF(left, top + CaptionStrip, std::max(right - left, 1.0),
                           std::max(bottom - axis - top - CaptionStrip, 1.0));
    pane.TitleRect = {pane.PlotRect.left(), top, pane.PlotRect.width(), CaptionStrip};
    if (!pane.Overlay) return;
    pane.Overlay->OuterRect = pane.OuterRect;
    pane.Overlay->PlotRect = pane.PlotRect;
}

void TSlotChart::FitScales(TDailySubGraphic& pane) {
    const TDailySubGraphic& price = *PricePane();
    const TWindow window = Window();
    for (TDailySubGraphic* one : {&pane, pane.Overlay.get()}) {
        if (!one) continue;
        if (pane.Type == EType::Averages) {
            // Averages of prices have the scale of the prices.
            one->Left = one == &pane || !price.Overlay ? price.Left : price.Overlay->Left;
            continue;
        }
        one->CalcRange(window.First, window.Last);
        one->Left.SetRows(pane.PlotRect.top(), pane.PlotRect.bottom());
        one->Right.SetRows(pane.PlotRect.top(), pane.PlotRect.bottom());
    }
}

QString TSlotChart::ClockText(int minuteOfDay) const {
    const int minute = ((minuteOfDay + TimeShift / 60) % 1440 + 1440) % 1440;
    return QString::asprintf("%02d:%02d", minute / 60, minute % 60);
}

QString TSlotChart::SlotTime(int slot) const {
    if (slot < 0 || slot >= ValueCount()) return {};
    return ClockText(int(Main.Minutes.GetRecord(slot).Time % 86400 / 60));
}

void TSlotChart::ResetScales() {
    for (TDailySubGraphic* pane : Panes) {
        for (TDailySubGraphic* one : {pane, pane->Overlay.get()}) {
            if (!one) continue;
            one->Left.Min = one->Right.Min = 0;
            one->Left.Max = one->Right.Max = 100;
        }
    }
}

int TSlotChart::SlotUnderMouse() const {
    if (!PaneAt(Cursor) || ValueCount() == 0) return -1;
    return std::clamp(Slots.XToSlot(Cursor.x()), std::min(Window().First, ValueCount() - 1),
                      ValueCount() - 1);
}

void TSlotChart::SetCrosshairShown(bool shown) {
    CrosshairShown = shown;
    // Forgets the position if the keyboard has chosen it, or the mouse has left the chart.
    if (!shown && (!std::exchange(FollowMouse, true) || Mouse.x() < 0)) Cursor = {-1, -1};
    if (Events.OnCrosshairChange) Events.OnCrosshairChange(shown);
    TellCursor();
    MarkForRepaint(controls::ERepaint::Screen);
}

void TSlotChart::TellCursor() {
    const int slot = CursorSlot();
    if (slot >= 0 && Events.OnCursorSlot) Events.OnCursorSlot(CompareShown, slot);
}

void TSlotChart::StepCursor(int direction) {
    if (ValueCount() == 0) return;
    const bool wasInside = CrosshairShown && PaneAt(Cursor);
    const int slot = wasInside ? std::clamp(CursorSlot() + direction, 0, ValueCount() - 1) : ValueCount() - 1;
    const TDailySubGraphic& pane = TopPane(*PricePane());
    const TDailyCA& minutes = TopCode().Minutes;
    const double price = minutes.GetRecord(slot).Last;
    const QRectF& plot = pane.PlotRect;
    const double y = controls::HasValue(price) ? pane.Left.ValueToY(price) : plot.center().y();
    Cursor = {Slots.SlotToX(slot), std::clamp(y, plot.top(), std::max(plot.bottom() - 1, plot.top()))};
    FollowMouse = false;
    SetCrosshairShown(true);
}

void TSlotChart::ToggleCompare() {
    if (!PricePane() || !PricePane()->Overlay) return;
    CompareShown = !CompareShown;
    MarkForRepaint(controls::ERepaint::Everything);
}

void TSlotChart::MoveSplitter(double y) {
    const double room = std::max(Size.height() - TitleHeight, 1.0);
    const double price = std::clamp((y - TitleHeight) / room * 100, 5.0, 95.0);
    for (TDailySubGraphic* pane : Panes)
        pane->HeightPercent = pane->Type == EType::Lower ? 100 - price : price;
    MarkForRepaint(controls::ERepaint::Everything);
}

}  // namespace intraday
