#include "kline/ChartDrags.h"

#include "kline/labels/StatisticsBox.h"

namespace kline {

using controls::PointInRect;
using controls::TPointer;

namespace {

constexpr double ShortestZoomDrag = 20;

class TScrollDrag : public controls::TChartDrag {
public:
    TScrollDrag(TChart& chart, const QPointF& from)
        : chart_(chart), from_(from), pane_(chart.PaneIndexAt(from)), firstBar_(chart.FirstBar) {}

    bool IsFarEnough(const QPointF& way) const override { return std::abs(way.x()) > 1; }
    void Move(const TPointer& pointer) override {
        const TSubGraphic* pane = chart_.Pane(pane_);
        // Scrolling ends when the mouse leaves the plot.
        holds_ = holds_ && pane && PointInRect(pointer.At, pane->PlotRect);
        cursor_ = holds_ ? Qt::OpenHandCursor : Qt::ArrowCursor;
        if (holds_) chart_.ScrollTo(firstBar_ + int((pointer.At.x() - from_.x()) / (2 * chart_.BodyWidth)));
    }
    void Cancel() override { chart_.ScrollTo(firstBar_); }
    QCursor Cursor() const override { return cursor_; }

private:
    TChart& chart_;
    QPointF from_;
    int pane_;
    int firstBar_;
    bool holds_ = true;
    Qt::CursorShape cursor_ = Qt::ArrowCursor;
};

class TRangeDrag : public controls::TChartDrag {
public:
    TRangeDrag(TChart& chart, const QPointF& from) : chart_(chart), from_(from), to_(from) {}

    void Move(const TPointer& pointer) override {
        to_ = pointer.At;
        chart_.SetCrosshairOn(false);
        chart_.MarkForRepaint(ERepaint::Screen);
    }
    void Paint(controls::TXGraphic& graphic) const override { PaintStatistics(graphic, chart_, from_, to_); }
    QRegion Area() const override {
        const TSubGraphic* pane = chart_.Pane(chart_.PaneIndexAt(from_));
        return pane ? pane->PlotRect.toAlignedRect().adjusted(-1, -1, 1, 1) : QRect();
    }
    void Release(const TPointer& pointer) override {
        if (pointer.Has(Qt::ControlModifier) && !chart_.Panes.empty()) ZoomTo(pointer.At);
    }

private:
    void ZoomTo(const QPointF& end) {
        if (!QRectF(QPointF(), chart_.Size).contains(end) || std::abs(end.x() - from_.x()) < ShortestZoomDrag)
            return;
        const int from = chart_.XToBar(from_.x()), to = chart_.XToBar(end.x());
        const int bars = std::abs(from - to);
        if (bars < 1) return;
        if (to > from) {
            chart_.ZoomOut(2 * bars);
            return;
        }
        if (bars < chart_.MinBarCount) return;
        const int newest = std::max(chart_.FirstBar + to, 0);
        // With `RightGap` 0, `FirstBar` is the bar just outside the right edge.
        if (newest > 0) chart_.RightGap = 0;
        chart_.FirstBar = newest - chart_.NewestOffset();
        chart_.BarCount = bars + 1 + chart_.RightGap;
        chart_.MarkForRepaint(ERepaint::Everything);
    }

    TChart& chart_;
    QPointF from_, to_;
};

}  // namespace

std::unique_ptr<controls::TChartDrag> MakeScrollDrag(TChart& chart, const TPointer& press) {
    return std::make_unique<TScrollDrag>(chart, press.At);
}

std::unique_ptr<controls::TChartDrag> MakeRangeDrag(TChart& chart, const TPointer& press) {
    return std::make_unique<TRangeDrag>(chart, press.At);
}

}  // namespace kline
