#include "tradeprog/board/BoardGrid.h"

#include <QKeyEvent>

#include <algorithm>

#include "controls/XGraphic.h"
#include "tradeprog/board/PriceTexts.h"

namespace tradeprog::board {

namespace {

constexpr QColor FrameColor{251, 197, 18}, LineColor{8, 33, 57};
constexpr int SmallestWidth = 64, BoldTicks = 5;

QColor Faint(const QColor& color) {
    return {color.red() / 2, color.green() / 2, color.blue() / 2};
}

}  // namespace

TBoardGrid::TBoardGrid(const TClientQuotes& quotes, QWidget* parent) : TOptionGrid(parent), quotes_(quotes) {
    SetOptions((Options() | controls::goRowSelect) & ~controls::goColMoving);
    SetScrollBars(Qt::Vertical);
    SetBoldTicks(BoldTicks);
    ChangeOptions([](controls::TGridDisplayOptions& options) {
        options.BackGroundColor = options.FixedColor = Qt::black;
        options.GridLineColor = LineColor;
        options.TitleLineColor = Qt::white;
        options.SelectedColor = FrameColor;
        options.AutoGrowGridColumnWidth = true;
        options.FixedFont.Color = options.PriceFont.Color = NameColor;
    });
}

void TBoardGrid::SetFontSize(int points) {
    ChangeOptions([&](controls::TGridDisplayOptions& options) {
        for (controls::TColorFont* font : {&options.FixedFont, &options.PriceFont}) {
            font->Font.setFamily(QStringLiteral("宋体"));
            font->Font.setPointSize(points);
        }
    });
}

void TBoardGrid::SetColumns(const TColumns& columns) {
    columns_ = columns;
    SetFixedCols(0);
    ResizeGrid(int(columns.size()), RowCount());
    if (columns.size() > 1) SetFixedCols(1);
    painted_.clear();
    MarkStale(StaleLayout);
}

void TBoardGrid::SetRows(TOwnCodes codes) {
    const QString chosen = CodeOfRow(Row()) ? CodeOfRow(Row())->Code : QString();
    codes_ = std::move(codes);
    rows_.clear();
    for (int i = 0; i < int(codes_.size()); ++i)
        rows_[codes_[size_t(i)].Code] += i + FixedRows();
    ResizeGrid(ColCount(), std::max(int(codes_.size()), 1) + FixedRows());
    painted_.clear();
    ResetFlashes();
    MarkStale(StaleLayout);
    if (const QList<int> rows = rows_.value(chosen); !rows.isEmpty() && !rows.contains(Row()))
        MoveCurrentCell({Col(), rows[0]}, true, true);
}

const TOwnCode* TBoardGrid::CodeOfRow(int row) const {
    const int index = row - FixedRows();
    return index >= 0 && index < int(codes_.size()) ? &codes_[size_t(index)] : nullptr;
}

void TBoardGrid::UpdateCode(const QString& code) {
    const auto rows = rows_.constFind(code);
    const TClientQuote* const quote = quotes_.Find(code);
    if (rows == rows_.cend() || !quote || !isVisible()) return;
    const int last = TopRow() + VisibleRowCount();
    for (const int row : *rows) {
        // Rows outside the view are updated when they are scrolled into it.
        if (row < TopRow() || row > last || size_t(row) >= painted_.size()) continue;
        if (faint_.remove(row)) InvalidateRow(row);
        for (int column = 1; column < int(painted_[size_t(row)].size()); ++column) {
            const int field = columns_[size_t(column)].FieldId;
            if (field == FieldCode ||
                FormatQuoteField(field, *quote).Text == painted_[size_t(row)][size_t(column)])
                continue;
            if (field != FieldTime) FlashCell(column, row);
            InvalidateCell(column, row);
        }
    }
}

void TBoardGrid::FillCellInfo(controls::TCellInfo& info) {
    const bool isTitle = info.Row < FixedRows();
    const int field = columns_[size_t(info.Col)].FieldId;
    info.Kind = isTitle ? controls::TCellKind::Fixed : controls::TCellKind::Data;
    info.Alignment = info.Col == 0 ? controls::TCellAlignment::Left : controls::TCellAlignment::Right;
    info.BackColor = Color();
    info.TextColor = NameColor;
    info.Text = isTitle ? FieldTitle(field) : QString();
    // Column widths are measured with bold texts, so that changed values fit.
    info.FlashCount = isTitle ? 0 : IsApplyingLayout() ? 1 : FlashCount(info.Col, info.Row);
    info.ReportTruncation = FixedColumnWidth(info.Col) < 0;
    const TOwnCode* const code = isTitle ? nullptr : CodeOfRow(info.Row);
    if (!code) return;
    if (field == FieldName || field == FieldCode) {
        info.Text = field == FieldName ? code->Name : code->Code;
        return;
    }
    const TClientQuote* const quote = quotes_.Find(code->Code);
    const bool isOld = quote && !quote->IsLive();
    if (quote) {
        const TFieldText text = FormatQuoteField(field, *quote);
        info.Text = text.Text;
        info.TextColor = isOld ? Faint(text.Color) : text.Color;
    } else {
        info.Text = QStringLiteral("-");
    }
    if (IsApplyingLayout()) return;
    if (isOld) faint_.insert(info.Row);
    if (size_t(info.Row) >= painted_.size()) painted_.resize(size_t(RowCount()));
    std::vector<QString>& row = painted_[size_t(info.Row)];
    row.resize(columns_.size());
    row[size_t(info.Col)] = info.Text;
}

void TBoardGrid::DrawFocusRow(controls::TXGraphic& graphic, const QRect& row) {
    graphic.SetPenColor(SelectedColor());
    graphic.SetPenWidth(SelectedLineWidth());
    graphic.DrawFrame(row);
}

int TBoardGrid::FixedColumnWidth(int column) const {
    return column == 0 ? -1 : columns_[size_t(column)].Width;
}

void TBoardGrid::StretchColumns() {
    for (int column = 0; column < ColCount(); ++column)
        if (FixedColumnWidth(column) < 0 && ColWidth(column) < SmallestWidth)
            SetColWidth(column, SmallestWidth);
}

void TBoardGrid::ColumnWidthChanged(int column) {
    TOptionGrid::ColumnWidthChanged(column);
    if (IsApplyingLayout() || size_t(column) >= columns_.size()) return;
    columns_[size_t(column)].Width = ColWidth(column);
    Q_EMIT ColumnsChanged();
    Q_EMIT Scrolled();
}

void TBoardGrid::TopLeftChanged(bool topRowUnchanged, bool leftColUnchanged) {
    TOptionGrid::TopLeftChanged(topRowUnchanged, leftColUnchanged);
    Q_EMIT Scrolled();
}

void TBoardGrid::resizeEvent(QResizeEvent* event) {
    TOptionGrid::resizeEvent(event);
    Q_EMIT Scrolled();
}

void TBoardGrid::DblClick(const QPoint& point) {
    const controls::TGridCell cell = CellFromPoint(point);
    const TOwnCode* const code = cell.Col < 0 ? nullptr : CodeOfRow(cell.Row);
    if (code) Q_EMIT CodeSelected(code->Code, columns_[size_t(cell.Col)].FieldId);
}

void TBoardGrid::keyPressEvent(QKeyEvent* event) {
    const int key = event->modifiers() & Qt::ControlModifier ? 0 : event->key();
    if (key == Qt::Key_Left || key == Qt::Key_Right) {
        const int column = LeftCol() + (key == Qt::Key_Left ? -1 : 1);
        SetLeftCol(std::clamp(column, FixedCols(), std::max(FixedCols(), MaxLeftCol())));
    } else if (key == Qt::Key_Plus || key == Qt::Key_Equal || key == Qt::Key_Minus ||
               key == Qt::Key_Underscore) {
        const int size = DisplayOptions().PriceFont.Font.pointSize();
        const bool larger = key == Qt::Key_Plus || key == Qt::Key_Equal;
        const int wanted = ReadableFontSize(size + (larger ? 1 : -1));
        if (wanted == size) return;
        SetFontSize(wanted);
        Q_EMIT FontSizeChanged(wanted);
    } else {
        TOptionGrid::keyPressEvent(event);
    }
}

}  // namespace tradeprog::board
