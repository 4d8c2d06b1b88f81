#include "controls/grid/OptionGrid.h"

#include "controls/grid/CellPainter.h"
#include "controls/XGraphic.h"

#include <QScopedValueRollback>
#include <QTimerEvent>

#include <algorithm>

namespace controls {

namespace {

constexpr int ShortFlashInterval = 200;
constexpr int FadeInterval = 1000;
constexpr QRect WaitingMarkBounds{0, 0, 16, 16};

TGridOptions LineOptions(int gridLineType) {
    TGridOptions options;
    if (gridLineType & 1) options |= goFixedHorzLine | goHorzLine;
    if (gridLineType & 2) options |= goFixedVertLine | goVertLine;
    return options;
}

}  // namespace

TOptionGrid::TOptionGrid(QWidget* parent) : TCustomGrid(parent) {
    display_.FixedFont = GridFont();
    display_.PriceFont = GridFont();
    display_.PriceFont.Font.setFamily(QStringLiteral("Times New Roman"));
    SetOptions(LineOptions(display_.GridLineType) | goColSizing | goColMoving | goRowSelect);
    stale_ = StaleLayout | StaleFonts;
}

TOptionGrid::~TOptionGrid() = default;

TGridDisplayOptions TOptionGrid::DisplayOptions() const {
    TGridDisplayOptions o = display_;
    o.BackGroundColor = Color();
    o.FixedColor = FixedColor();
    o.GridLineColor = GridLineColor();
    o.TitleLineColor = TitleLineColor();
    o.SelectedColor = SelectedColor();
    o.SelectedLineWidth = SelectedLineWidth();
    o.RowSelectedSkinKind = RowSelectedSkinKind();
    o.GridLineType = (Options() & goHorzLine ? 1 : 0) + (Options() & goVertLine ? 2 : 0);
    o.ScrollBarVertical = ScrollBars() & Qt::Vertical;
    return o;
}

void TOptionGrid::SetDisplayOptions(const TGridDisplayOptions& options) {
    const TGridDisplayOptions old = DisplayOptions();
    if (options == old) return;
    const int oldFlashStyle = display_.FlashStyle;
    display_ = options;
    display_.FlashStyle = oldFlashStyle;
    if (options.FlashStyle != oldFlashStyle) ApplyFlashStyle(options.FlashStyle);
    if (options.NewPriceColor != old.NewPriceColor) fadeColors_ = {};

    SetColor(options.BackGroundColor);
    SetFixedColor(options.FixedColor);
    SetGridLineColor(options.GridLineColor);
    SetTitleLineColor(options.TitleLineColor);
    SetSelectionPen(options.SelectedColor, options.SelectedLineWidth);
    SetRowSelectedSkinKind(options.RowSelectedSkinKind);
    if (options.GridLineType >= 0 && options.GridLineType <= 3) {
        SetOptions((Options() & ~LineOptions(3)) | LineOptions(options.GridLineType));
    }
    if (options.ScrollBarVertical != old.ScrollBarVertical) {
        SetScrollBars(options.ScrollBarVertical ? ScrollBars() | Qt::Vertical : ScrollBars() & ~Qt::Vertical);
        Q_EMIT LayoutChanged();
    }
    SetGridFont(options.FixedFont);

    int stale = StaleContents;
    if (options.PriceFont != old.PriceFont) {
        stale |= StaleFonts | StaleLayout | StaleVisibleCodes;
        Q_EMIT ColorsChanged();
    }
    if (options.GDIPlusEnabled != old.GDIPlusEnabled || options.CellMargin != old.CellMargin) {
        stale |= StaleFonts | StaleLayout;
    }
    if (options.AutoGrowGridColumnWidth != old.AutoGrowGridColumnWidth ||
        options.DecimalNeedUnderLine != old.DecimalNeedUnderLine ||
        options.UpDownPriceShowType != old.UpDownPriceShowType) {
        stale |= StaleLayout;
    }
    MarkStale(stale);
}

void TOptionGrid::GridFontChanged() {
    display_.FixedFont = GridFont();
    MarkStale(StaleContents | StaleLayout | StaleFonts | StaleVisibleCodes);
    Q_EMIT ColorsChanged();
}

void TOptionGrid::ApplyFlashStyle(int steps) {
    // A long fade is read back as 10, so a stored 10 has to mean a long fade again.
    display_.FlashStyle = steps <= 1 ? 0 : steps == 10 || steps > 25 ? 10 : 5;
    fadeColors_ = {};
    if (flashTimer_.isActive()) flashTimer_.start(FlashInterval(), this);
}

int TOptionGrid::FlashInterval() const {
    return display_.FlashStyle > 1 ? FadeInterval : ShortFlashInterval;
}

void TOptionGrid::RunTimer() {
    if (!flashTimer_.isActive()) flashTimer_.start(FlashInterval(), this);
}

void TOptionGrid::SetStateColors(const TNewPriceColors& colors) {
    stateColors_ = colors;
    fadeColors_ = {};
    MarkStale(StaleContents);
}

void TOptionGrid::FlashCell(int column, int row) {
    if (!isVisible() || CellBounds(column, row).isEmpty()) return;
    const bool fades = display_.FlashStyle > 1;
    if (fades || boldTicks_ == 1 || FlashCount(column, row) == 0)
        flashes_.Add({column, row}, fades ? display_.FlashStyle : boldTicks_);
    InvalidateCell(column, row);
    RunTimer();
}

void TOptionGrid::ResetFlashes() {
    flashes_.Clear();
}

QColor TOptionGrid::FlashTextColor(int flag, int flashCount) const {
    const std::vector<QColor>& fade = fadeColors_[size_t(std::clamp(flag, 0, 3))];
    return size_t(flashCount) < fade.size() ? fade[size_t(flashCount)] : display_.NewPriceColor;
}

void TOptionGrid::timerEvent(QTimerEvent* event) {
    if (event->timerId() == flashTimer_.timerId()) {
        TimerTick();
    } else {
        TCustomGrid::timerEvent(event);
    }
}

void TOptionGrid::TimerTick() {
    if (display_.FlashStyle > 1 && fadeColors_[0].empty()) {
        fadeColors_ = BuildFadeColorTables(display_.NewPriceColor, stateColors_, display_.FlashStyle);
    }
    for (const TGridCell& cell : flashes_.Tick(display_.FlashStyle == 0 && boldTicks_ == 1))
        InvalidateCell(cell.Col, cell.Row);
    if (repaintCountdown_ > 0) {
        viewport()->update(WaitingMarkBounds);
        if (--repaintCountdown_ == 0) MarkStale(StaleLayout);
    }
    if (flashes_.IsEmpty() && repaintCountdown_ == 0) flashTimer_.stop();
}

bool TOptionGrid::TellsCutText(const TCellInfo& info) const {
    if (stale_ & StaleLayout) return false;  // the columns are about to be measured anyway
    // Columns are made at least as wide as their titles. If a shorter text is cut, the user has made its
    // column narrow.
    return info.Row == 0 || size_t(info.Col) >= titleLengths_.size() ||
           info.Text.size() > titleLengths_[size_t(info.Col)];
}

void TOptionGrid::TextWasCut() {
    if (repaintCountdown_ > 0) return;
    repaintCountdown_ = std::max(1, display_.ReAdjustWidthDelay * 1000 / FlashInterval());
    viewport()->update(WaitingMarkBounds);
    RunTimer();
}

int TOptionGrid::FixedColumnWidth(int) const {
    return -1;
}

std::unique_ptr<TPriceGridDraw> TOptionGrid::MakeCellPainter(TXGraphic& graphic) {
    return MakePriceGridDraw(display_.GDIPlusEnabled ? 1 : 0, graphic, display_);
}

void TOptionGrid::RequestRefresh(bool codesChanged, bool resetFlashes) {
    if (resetFlashes) ResetFlashes();
    MarkStale(StaleContents | (codesChanged ? StaleVisibleCodes : 0));
}

void TOptionGrid::MarkStale(int what) {
    stale_ |= what;
    if (refreshQueued_ || stale_ == 0 || !isVisible()) return;
    refreshQueued_ = true;
    QMetaObject::invokeMethod(this, &TOptionGrid::Refresh, Qt::QueuedConnection);
}

void TOptionGrid::showEvent(QShowEvent* event) {
    TCustomGrid::showEvent(event);
    MarkStale(0);
}

void TOptionGrid::Refresh() {
    refreshQueued_ = false;
    if (!isVisible()) return;
    if (stale_ & StaleLayout) {
        UpdateLayout();
        stale_ |= StaleContents;
    }
    if (stale_ & StaleContents) {
        ContentsRefreshed();
        InvalidateGrid();
    }
    if (stale_ & StaleVisibleCodes) BuildVisibleCodes();
    stale_ = 0;
}

void TOptionGrid::UpdateLayout() {
    repaintCountdown_ = 0;
    {
        const QScopedValueRollback applying(applyingLayout_, true);
        AutoSizeColumns();
        if (display_.AutoGrowGridColumnWidth) StretchColumns();
    }
    Q_EMIT LayoutChanged();
    LayoutDone();
}

void TOptionGrid::AutoSizeColumns() {
    QImage nothing(1, 1, QImage::Format_RGB32);
    TXGraphic graphic(&nothing);
    const auto painter = MakeCellPainter(graphic);
    const int lastRow = std::min(TopRow() + VisibleRowCount(), RowCount() - 1);
    std::vector<int> widths(size_t(ColCount()), 0);
    std::vector<int> titleLengths(widths.size(), 0);
    int titleHeight = 0;
    int rowHeight = 0;
    TCellInfo info;
    for (int column = 0; column < ColCount(); ++column) {
        const auto measure = [&](int row) {
            info.Col = column;
            info.Row = row;
            FillCellInfo(info);
            // Every title has room for the arrow of a sorted column.
            if (row == 0 && !info.Text.endsWith(u'↑') && !info.Text.endsWith(u'↓')) info.Text += u" ↑";
            const QSize size = painter->MeasureCell(info);
            int& width = widths[size_t(column)];
            width = std::max(width, size.width());
            return size.height();
        };
        titleHeight = std::max(titleHeight, measure(0));
        if (info.StopPaint) return;
        titleLengths[size_t(column)] = int(info.Text.size());
        for (int row = std::max(TopRow(), 1); row <= lastRow; ++row) {
            rowHeight = std::max(rowHeight, measure(row));
            if (info.StopPaint) return;
        }
    }
    titleLengths_ = std::move(titleLengths);
    for (int column = 0; column < ColCount(); ++column) {
        const int given = FixedColumnWidth(column);
        SetColWidth(column, given >= 0 ? given : widths[size_t(column)]);
    }
    if (!(stale_ & StaleFonts)) return;
    const int height = std::max(rowHeight, titleHeight);
    if (height != DefaultRowHeight() || titleHeight != RowHeight(0)) {
        SetDefaultRowHeight(height);
        SetRowHeight(0, titleHeight);
        stale_ |= StaleVisibleCodes;
    }
}

}  // namespace controls
