#include "controls/grid/CustomGrid.h"

#include "controls/TextFont.h"

#include <QScopedValueRollback>
#include <QScrollBar>

#include <algorithm>
#include <cmath>

namespace controls {

namespace {

// The scroll bars have the same range for any number of cells. The thumb reaches the last page at 110, a
// little before its end.
constexpr int ScrollRange = 127;
constexpr int ThumbRange = 110;
constexpr int VerticalPage = 6;

int PositionOf(int first, int fixed, int largest) {
    return largest > fixed ? int(std::lround(double(first - fixed) * ScrollRange / (largest - fixed))) : 0;
}

}  // namespace

void TCustomGrid::SetScrollBars(Qt::Orientations bars) {
    if (bars == scrollBars_) return;
    scrollBars_ = bars;
    UpdateScrollRange();
}

void TCustomGrid::ConnectScrollBar(Qt::Orientation orientation) {
    QScrollBar* bar = orientation == Qt::Horizontal ? horizontalScrollBar() : verticalScrollBar();
    bar->setTracking(options_ & goThumbTracking);
    connect(bar, &QScrollBar::actionTriggered, this,
            [this, orientation](int action) { OnScrollAction(orientation, action); });
    // Queued, as the bar reports its final position only after this signal.
    connect(bar, &QScrollBar::sliderReleased, this, &TCustomGrid::UpdateScrollPosition, Qt::QueuedConnection);
}

void TCustomGrid::UpdateScrollRange() {
    if (updatingScrollRange_ || !isVisible()) return;
    const QScopedValueRollback guard(updatingScrollRange_, true);

    // Each scroll bar takes room from the other axis. So this begins without them, and adds those that are
    // needed.
    const QSize all = maximumViewportSize();
    const int barWidth = verticalScrollBar()->sizeHint().width();
    const int barHeight = horizontalScrollBar()->sizeHint().height();
    bool vertical = false;
    bool horizontal = false;
    for (int i = 0; i < 2; ++i) {
        const int width = all.width() - (vertical ? barWidth : 0);
        const int height = all.height() - (horizontal ? barHeight : 0);
        horizontal =
            scrollBars_ & Qt::Horizontal &&
            (ColCount() == 1 ? ColWidth(0) > width
                             : columns_.LargestFirst(columns_.Compute(width, ColLineWidth())) > FixedCols());
        vertical = scrollBars_ & Qt::Vertical &&
                   rows_.LargestFirst(rows_.Compute(height, RowLineWidth())) > FixedRows();
    }
    setHorizontalScrollBarPolicy(horizontal ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(vertical ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff);

    if (ColCount() == 1) {
        const int hidden = std::max(0, ColWidth(0) - viewport()->width());
        horizontalScrollBar()->setRange(0, hidden);
        horizontalScrollBar()->setPageStep(viewport()->width());
        horizontalScrollBar()->setSingleStep(TTextFont::Get(gridFont_.Font)->Width(QStringLiteral("0")));
        columnOffset_ = std::min(columnOffset_, hidden);
    } else {
        horizontalScrollBar()->setRange(0, ScrollRange);
        horizontalScrollBar()->setPageStep(VerticalPage);
        horizontalScrollBar()->setSingleStep(1);
        columnOffset_ = 0;
    }
    verticalScrollBar()->setRange(0, ScrollRange - VerticalPage + 1);
    verticalScrollBar()->setPageStep(VerticalPage);

    if (scrollBars_) ScrollTo(std::min(LeftCol(), MaxLeftCol()), std::min(TopRow(), MaxTopRow()));
    UpdateScrollPosition();
}

void TCustomGrid::UpdateScrollPosition() {
    const auto show = [](QScrollBar* bar, int position) {
        if (!bar->isSliderDown()) bar->setValue(position);
    };
    show(verticalScrollBar(), PositionOf(TopRow(), FixedRows(), MaxTopRow()));
    show(horizontalScrollBar(),
         ColCount() == 1 ? columnOffset_ : PositionOf(LeftCol(), FixedCols(), MaxLeftCol()));
}

void TCustomGrid::OnScrollAction(Qt::Orientation orientation, int action) {
    if (focusPolicy() != Qt::NoFocus && !hasFocus()) setFocus(Qt::MouseFocusReason);
    const bool horizontal = orientation == Qt::Horizontal;
    QScrollBar* bar = horizontal ? horizontalScrollBar() : verticalScrollBar();
    if (horizontal && ColCount() == 1) {
        columnOffset_ = std::clamp(bar->sliderPosition(), 0, bar->maximum());
        InvalidateGrid();
        return;
    }

    const TGridGeometry geometry = ComputeGeometry();
    const TGridAxis& axis = horizontal ? columns_ : rows_;
    const TAxisGeometry& g = horizontal ? geometry.Columns : geometry.Rows;
    const int smallest = axis.FixedCount();
    const int largest = std::max(smallest, axis.LargestFirst(g));
    int first = axis.First();
    int step = 0;
    switch (action) {
        case QAbstractSlider::SliderSingleStepAdd:
            step = 1;
            break;
        case QAbstractSlider::SliderSingleStepSub:
            step = -1;
            break;
        case QAbstractSlider::SliderPageStepAdd:
            step = std::max(1, g.LastFullyVisible - first);
            break;
        case QAbstractSlider::SliderPageStepSub:
            step = std::min(-1, axis.FirstToShow(first, g) - first);
            break;
        case QAbstractSlider::SliderToMinimum:
            first = smallest;
            break;
        case QAbstractSlider::SliderToMaximum:
            first = largest;
            break;
        case QAbstractSlider::SliderMove:
            first = smallest + bar->sliderPosition() * (largest - smallest) / ThumbRange;
            break;
        default:
            return;
    }
    first += step;
    while (step != 0 && first > smallest && first < largest && axis.Extent(first) <= 0)
        first += step > 0 ? 1 : -1;
    first = std::clamp(first, smallest, largest);
    if (horizontal) {
        SetLeftCol(first);
    } else {
        SetTopRow(first);
    }
    if (!bar->isSliderDown()) bar->setSliderPosition(PositionOf(first, smallest, largest));
}

void TCustomGrid::ScrollTo(int leftCol, int topRow) {
    const TGridCell oldFirst{LeftCol(), TopRow()};
    leftCol = std::clamp(leftCol, FixedCols(), ColCount() - 1);
    topRow = std::clamp(topRow, FixedRows(), RowCount() - 1);
    if (leftCol == oldFirst.Col && topRow == oldFirst.Row) return;
    columns_.SetFirst(leftCol);
    rows_.SetFirst(topRow);
    UpdateScrollPosition();
    // Texts of a column at the edge are shortened to the visible part, so columns can't be moved as pixels.
    if (leftCol == oldFirst.Col)
        ScrollRows(oldFirst.Row);
    else
        InvalidateGrid();
    TopLeftChanged(topRow == oldFirst.Row, leftCol == oldFirst.Col);
}

void TCustomGrid::ScrollRows(int oldTopRow) {
    const TGridGeometry g = ComputeGeometry();
    const int scrolled = g.Rows.GridExtent - g.Rows.FixedBoundary;
    int distance = 0;
    for (int i = std::min(oldTopRow, TopRow()); i < std::max(oldTopRow, TopRow()) && distance < scrolled; ++i)
        distance += RowHeight(i) + g.Rows.LineWidth;
    // Pixels can be moved only by whole device pixels, and only if some of them stay visible.
    const double ratio = devicePixelRatioF();
    if (distance >= scrolled || std::floor(ratio) != ratio) {
        InvalidateGrid();
        return;
    }
    if (oldTopRow < TopRow()) distance = -distance;
    viewport()->scroll(0, distance, viewport()->rect().adjusted(0, g.Rows.FixedBoundary, 0, 0));
    // The effect of the selected row ends at the edge of the viewport, so its moved pixels are wrong there.
    if (options_ & goRowSelect) {
        const QRect row = FocusRowBounds();
        viewport()->update(row);
        viewport()->update(row.translated(0, distance));
    }
}

void TCustomGrid::ScrollIntoView(const TGridCell& cell) {
    if (!isVisible()) return;
    const TGridGeometry g = ComputeGeometry();
    const auto firstFor = [](const TGridAxis& axis, const TAxisGeometry& geometry, int wanted) {
        if (wanted < axis.FixedCount()) return axis.First();
        if (wanted < axis.First()) return wanted;
        return wanted > geometry.LastFullyVisible ? axis.FirstToShow(wanted, geometry) : axis.First();
    };
    ScrollTo(firstFor(columns_, g.Columns, cell.Col), firstFor(rows_, g.Rows, cell.Row));
}

}  // namespace controls
