#include "controls/TextFont.h"
#include "controls/XGraphic.h"
#include "kline/Chart.h"

#include <cmath>

namespace kline {

using controls::RoundPixel;

namespace {

constexpr double SplitterReach = 3;  // pixels above and below the border
constexpr double SmallestPane = 50;  // pixels, for the title and some of the plot

}  // namespace

void TChart::Layout(const QSizeF& size) {
    Size = size;
    HotAreas.clear();
    Splitters.clear();
    Labels.Clear();
    SimHandleRects = {};
    if (Panes.empty()) {
        BarSpacing = 1;
        return;
    }
    DataBarCount = 0;
    for (const auto& pane : Panes)
        DataBarCount = std::max(DataBarCount, pane->CalcRange(FirstBar, OldestOffset() + 1, RangeOption));
    HasRightAxis = std::any_of(Panes.begin(), Panes.end(), [](const auto& p) { return p->HasRightAxis(); });
    DateAxisHeight = HasTwoDateRows() ? 40 : 20;
    MeasureAxes();
    PlacePanes();
    PlaceSplitters();
    PlaceBars();
    PlaceCursor();
}

void TChart::MeasureAxes() {
    const auto font = controls::TTextFont::Get(ValueFont());
    int widest = 0;
    const auto measure = [&](const TSubGraphic& pane) {
        for (const double bound : {pane.Left.Max, pane.Left.Min}) {
            const QString text = ValueText(pane, pane.Left, bound, Bars(pane.IsOverlay).Decimals);
            widest = std::max(widest, font->Width(text));
        }
    };
    for (const auto& pane : Panes) {
        measure(*pane);
        if (pane->OverlayPane) measure(*pane->OverlayPane);
    }
    AxisWidth = std::max(60, widest + AxisMargin);
}

QFont TChart::ValueFont() const {
    const int smallest = Look.NewStyle ? 9 : 8;
    return ScaledFont(Look.ScaleFontName, IsCompact() ? 0 : Size.height() * 0.018, smallest, 10);
}

void TChart::PlacePanes() {
    const double height = Size.height() - HeaderHeight - TopMargin;
    const double left = AxisSide != 1 ? BoardRoom : Look.NewStyle ? 10 : 0;
    const double width = Size.width() - (Look.NewStyle ? 11 : 0) - BoardRoom;
    double top = HeaderHeight + TopMargin;
    for (const auto& pane : Panes) {
        if (pane->HeightPercent > 0 && pane->HeightPercent <= 100) {
            const double share = RoundPixel(height * pane->HeightPercent * 0.01);
            pane->OuterRect = QRectF(left, top, width, std::max(share, 0.0));
            top += share;
        }
        QRectF plot = pane->OuterRect.adjusted(0, TitleHeight, 0, 0);
        if (pane == Panes.back()) plot.setBottom(plot.bottom() - DateAxisHeight);
        if (!ShowValueAxis) {
            plot.setLeft(plot.left() + 1);
        } else {
            const bool axisLeft = AxisSide != 1 || HasRightAxis;
            const bool axisRight = AxisSide != 0 || HasRightAxis;
            if (axisLeft) plot.setLeft(plot.left() + AxisWidth + 2);
            if (axisRight) plot.setRight(plot.right() - AxisWidth - 2);
        }
        // In a widget that is too small for the axes, the plots are empty.
        plot.setRight(std::max(plot.right(), plot.left()));
        plot.setBottom(std::max(plot.bottom(), plot.top()));

        for (TSubGraphic* each : {pane.get(), pane->OverlayPane.get()}) {
            if (!each) continue;
            each->OuterRect = pane->OuterRect;
            each->PlotRect = plot;
            each->TitleRect = QRectF(plot.left(), pane->OuterRect.top(), plot.width(), TitleHeight);
            each->Left.SetRows(plot.top(), plot.bottom());
            each->Right.SetRows(plot.top(), plot.bottom());
        }
    }
}

void TChart::PlaceSplitters() {
    for (int i = 0; i + 1 < int(Panes.size()); ++i) {
        const QRectF& plot = Panes[size_t(i)]->PlotRect;
        Splitters.push_back(
            {QRectF(plot.left(), plot.bottom() - SplitterReach, plot.width(), 2 * SplitterReach),
             [this, i](double y) { MoveBorder(i, y); }, Look.FrameColor});
    }
}

void TChart::MoveBorder(int upperPane, double y) {
    TSubGraphic* upper = Pane(upperPane);
    TSubGraphic* lower = Pane(upperPane + 1);
    if (!upper || !lower) return;
    const double top = upper->OuterRect.top(), bottom = lower->OuterRect.bottom();
    const bool hasDates = upperPane + 2 == int(Panes.size());
    const double highest = top + SmallestPane,
                 lowest = bottom - SmallestPane - (hasDates ? DateAxisHeight : 0);
    if (lowest < highest) return;
    const double border = std::clamp(y, highest, lowest);
    const double height = Size.height() - HeaderHeight - TopMargin;
    upper->HeightPercent = (border - top) / height * 100;
    lower->HeightPercent = (bottom - border) / height * 100;
    MarkForRepaint(ERepaint::Everything);
}

void TChart::PlaceBars() {
    if (BarCount <= 0) return;
    BarSpacing = Panes.front()->PlotRect.width() / BarCount;
    SpacingFactor = BarSpacing < 1.5 ? 1.0 : BarSpacing < 2.5 ? 0.95 : 0.85;
    // Odd, so that the wick is on the middle pixel.
    const int body = RoundPixel(BarSpacing) - (BarSpacing > 50 ? 2 : 1);
    BodyWidth = std::max(body % 2 == 0 ? body - 1 : body, 1);
}

void TChart::PlaceCursor() {
    if (CursorFromMouse) {
        CursorBar = XToBar(CursorPos.x());
        return;
    }
    if (CursorBar < NewestOffset() || CursorBar > OldestOffset()) {
        SetCrosshairOn(false);
        return;
    }
    CursorPos.setX(BarToX(CursorBar) + BodyWidth * 0.5);
    const controls::TKLineSeries* kLine = Panes.front()->KLineSeries();
    if (const int bar = FirstBar + CursorBar; kLine && bar >= 0 && bar < kLine->GetCount())
        CursorPos.setY(Panes.front()->Left.ValueToY(kLine->BarFromNewest(bar).Close));
}

}  // namespace kline
