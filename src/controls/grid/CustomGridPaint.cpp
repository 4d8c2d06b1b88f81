#include "controls/grid/CellPainter.h"
#include "controls/grid/CustomGrid.h"
#include "controls/grid/FocusRowPainter.h"
#include "controls/grid/GridMarks.h"
#include "controls/skin/Theme.h"
#include "controls/XGraphic.h"

#include <QPaintEvent>
#include <QVarLengthArray>

#include <algorithm>
#include <cmath>

namespace controls {

/// A column or row on the screen.
struct TCustomGrid::TCellSpan {
    int Cell;
    int Start;
    int End;  // without the line behind it
    bool Fixed;
};

/// One paint event. Draws the cells, then the lines, then what covers them, all only within the region.
class TCustomGrid::TPaintPass {
public:
    TPaintPass(TCustomGrid& grid, const QRegion& region)
        : grid_(grid),
          region_(region),
          geometry_(grid.ComputeGeometry()),
          painter_(grid.viewport()),
          graphic_(painter_) {
        AddSpans(grid.columns_, geometry_.Columns, grid.ColumnShift(), columns_);
        AddSpans(grid.rows_, geometry_.Rows, 0, rows_);
    }

    void Run() {
        if (!PaintCells()) return;
        PaintLines();
        PaintEmptyAreas();
        if (grid_.options_ & goRowSelect) {
            const QRect row = grid_.FocusRowBounds().adjusted(geometry_.Rows.LineWidth, 0, 0, 0);
            if (region_.intersects(row)) grid_.DrawFocusRow(graphic_, row);
        }
        if (grid_.RepaintCountdown() > 0) DrawWaitingMark(graphic_, {2, 2}, grid_.RepaintCountdown());
        PaintDragLine();
    }

    bool WasTextCut() const { return wasTextCut_; }

private:
    using TSpans = QVarLengthArray<TCellSpan, 128>;

    static void AddSpans(const TGridAxis& axis, const TAxisGeometry& g, int shift, TSpans& spans) {
        int start = 0;
        for (int i = 0; i < axis.FixedCount() && start < g.GridExtent; ++i) {
            spans.append({i, start, start + axis.Extent(i), true});
            start += axis.Extent(i) + g.LineWidth;
        }
        start = g.FixedBoundary - shift;
        for (int i = axis.First(); i < axis.Count() && start < g.GridBoundary; ++i) {
            spans.append({i, start, start + axis.Extent(i), false});
            start += axis.Extent(i) + g.LineWidth;
        }
    }

    /// False when the grid stopped the pass.
    bool PaintCells() {
        cellPainter_ = grid_.MakeCellPainter(graphic_);
        // Rectangles of the region may share cells, which have to be painted only once.
        QVarLengthArray<bool, 2048> painted(region_.rectCount() > 1 ? columns_.size() * rows_.size() : 0);
        std::fill(painted.begin(), painted.end(), false);
        const auto touched = [](const TSpans& spans, int from, int to) {
            const auto first =
                std::find_if(spans.begin(), spans.end(), [=](const TCellSpan& s) { return s.End > from; });
            const auto last =
                std::find_if(first, spans.end(), [=](const TCellSpan& s) { return s.Start > to; });
            return std::pair(first - spans.begin(), last - spans.begin());
        };
        for (const QRect& part : region_) {
            // Title cells also fill the lines beside them, so a cell is painted as well if only its line is
            // in the region.
            const auto [left, right] =
                touched(columns_, part.left() - geometry_.Columns.LineWidth, part.right());
            const auto [top, bottom] = touched(rows_, part.top() - geometry_.Rows.LineWidth, part.bottom());
            for (auto r = top; r < bottom; ++r) {
                for (auto c = left; c < right; ++c) {
                    if (!painted.isEmpty() && std::exchange(painted[r * columns_.size() + c], true)) continue;
                    if (!PaintCell(columns_[c], rows_[r])) return false;
                }
            }
        }
        return true;
    }

    bool PaintCell(const TCellSpan& column, const TCellSpan& row) {
        if (column.End <= column.Start || row.End <= row.Start) return true;
        info_.Col = column.Cell;
        info_.Row = row.Cell;
        grid_.FillCellInfo(info_);
        if (info_.StopPaint) return false;
        const QRect cell(column.Start, row.Start, column.End - column.Start, row.End - row.Start);
        if (info_.Kind == TCellKind::Fixed) {
            const QRect filled = cell.adjusted(0, 0, geometry_.Columns.LineWidth, geometry_.Rows.LineWidth);
            if (grid_.style2013_ && row.Fixed) {
                FillTitleGradient(filled);
            } else {
                graphic_.FillRect(filled, info_.BackColor);
            }
        } else {
            graphic_.FillRect(cell, info_.BackColor);
        }
        // The text has to fit into the visible part: a price whose last digits are beyond the edge of the
        // window would be read as another price.
        const int hidden = grid_.ColCount() > 1 ? std::max(0, column.End - geometry_.Columns.GridExtent) : 0;
        const bool isCut = cellPainter_->DrawCell(cell.adjusted(0, 0, -hidden, 0), info_);
        wasTextCut_ |= isCut && hidden == 0 && grid_.TellsCutText(info_);
        return true;
    }

    void FillTitleGradient(const QRect& cell) {
        graphic_.FillGradient(cell, {{0, QColor(40, 49, 53)}, {1, QColor(28, 36, 39)}});
        graphic_.FillRect(QRect(cell.left(), cell.bottom(), cell.width(), 1), QColor(52, 62, 63));
    }

    /// Lines that are switched off still take room, which is filled with the background.
    void PaintLines() {
        const TAxisGeometry& columns = geometry_.Columns;
        const TAxisGeometry& rows = geometry_.Rows;
        const bool level = grid_.options_ & goHorzLine;
        const bool upright = grid_.options_ & goVertLine;
        const auto paintUpright = [&] {
            for (const TCellSpan& c : columns_) {
                PaintLine(
                    {c.End, rows.FixedBoundary, columns.LineWidth, rows.GridBoundary - rows.FixedBoundary},
                    upright && !c.Fixed, Qt::Vertical, grid_.color_);
            }
        };
        if (!upright) paintUpright();
        for (const TCellSpan& r : rows_) {
            if (r.Fixed) continue;
            PaintLine({0, r.End, columns.FixedBoundary, rows.LineWidth}, level, Qt::Horizontal,
                      level ? grid_.fixedColor_ : grid_.color_);
            PaintLine(
                {columns.FixedBoundary, r.End, columns.GridBoundary - columns.FixedBoundary, rows.LineWidth},
                level, Qt::Horizontal, grid_.color_);
        }
        if (upright) paintUpright();

        constexpr int width = TCustomGrid::GridLineWidth;
        if (grid_.options_ & goFixedVertLine && columns.FixedBoundary > 0) {
            PaintLine({columns.FixedBoundary - width, rows.FixedBoundary, width,
                       rows.GridBoundary - rows.FixedBoundary},
                      true, Qt::Vertical, grid_.color_);
        }
        if (rows.FixedBoundary > 0) {
            graphic_.SetPenColor(grid_.PaintedTitleLineColor());
            graphic_.SetPenWidth(width);
            graphic_.DrawLine(0, rows.FixedBoundary - 1, columns.GridBoundary, rows.FixedBoundary - 1);
        }
    }

    void PaintLine(const QRect& room, bool drawn, Qt::Orientation orientation, const QColor& ground) {
        if (room.isEmpty() || !region_.intersects(room)) return;
        // On a fine screen, the hairline is thinner than the room for it.
        if (!drawn || graphic_.Hairline() < 1) graphic_.FillRect(room, ground);
        if (!drawn) return;
        QRectF line(room);
        // Begins at a whole device pixel: if both edges were rounded separately, the line could vanish.
        line.moveTo(graphic_.SnapX(line.x()), graphic_.SnapY(line.y()));
        (orientation == Qt::Horizontal) ? line.setHeight(graphic_.Hairline())
                                        : line.setWidth(graphic_.Hairline());
        graphic_.FillRect(line, grid_.gridLineColor_);
    }

    void PaintEmptyAreas() {
        const TAxisGeometry& columns = geometry_.Columns;
        const TAxisGeometry& rows = geometry_.Rows;
        const QColor color = grid_.EmptyAreaColor();
        graphic_.FillRect(
            QRect(columns.GridBoundary, 0, columns.GridExtent - columns.GridBoundary, rows.GridBoundary),
            color);
        graphic_.FillRect(
            QRect(0, rows.GridBoundary, columns.GridExtent, rows.GridExtent - rows.GridBoundary), color);
    }

    void PaintDragLine() {
        const QRect line = grid_.DragLineBounds();
        if (!line.isEmpty()) graphic_.FillRect(line, theme::Accent);
    }

    TCustomGrid& grid_;
    const QRegion& region_;
    const TGridGeometry geometry_;
    QPainter painter_;
    TXGraphic graphic_;
    std::unique_ptr<TPriceGridDraw> cellPainter_;
    TSpans columns_;
    TSpans rows_;
    TCellInfo info_;
    bool wasTextCut_ = false;
};

void TCustomGrid::paintEvent(QPaintEvent* event) {
    // At a fractional scale, the pixels to paint extend into neighbouring cells. These are painted as well,
    // or the translucent effect of the selected row would be painted over itself.
    const double ratio = devicePixelRatioF();
    const QRegion region = std::floor(ratio) == ratio
                               ? event->region()
                               : QRegion(event->region().boundingRect().adjusted(-1, -1, 1, 1));
    bool wasTextCut = false;
    {
        TPaintPass pass(*this, region);
        pass.Run();
        wasTextCut = pass.WasTextCut();
    }
    if (wasTextCut && RepaintCountdown() == 0) {
        QMetaObject::invokeMethod(
            this, [this] { TextWasCut(); }, Qt::QueuedConnection);
    }
}

void TCustomGrid::DrawFocusRow(TXGraphic& graphic, const QRect& row) {
    graphic.SetPenColor(selectedColor_);
    graphic.SetPenWidth(selectedLineWidth_);
    focusRowPainter_->DrawFocusRect(row, color_, graphic);
}

QColor TCustomGrid::PaintedTitleLineColor() const {
    return fixedColor_ == Qt::white ? systemcolor::ScrollBar : QColor(Qt::white);
}

}  // namespace controls
