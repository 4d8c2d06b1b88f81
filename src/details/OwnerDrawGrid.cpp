#include "details/OwnerDrawGrid.h"

#include <QElapsedTimer>
#include <QPainter>

#include <algorithm>
#include <numeric>

#include "controls/grid/CellPainter.h"

namespace details {

namespace {

constexpr QRect RestoreMark{0, 0, 7, 7};
constexpr int RestoreReach = 14;  // pixels from the corner; the mark itself is hard to hit

/// Sorts the rows by a key that is read once for each. Equal rows keep their order.
template <typename TKey, typename TRead, typename TBefore>
void SortBy(std::vector<int>& order, TRead&& read, TBefore&& before) {
    std::vector<TKey> keys(order.size());
    for (const int row : order)
        keys[static_cast<size_t>(row)] = read(row);
    std::stable_sort(order.begin(), order.end(), [&](int a, int b) {
        return before(keys[static_cast<size_t>(a)], keys[static_cast<size_t>(b)]);
    });
}

}  // namespace

TOwnerDrawGrid::TOwnerDrawGrid(QWidget* parent) : TCustomGrid(parent) {
    SetOptions(controls::goFixedVertLine | controls::goFixedHorzLine | controls::goColSizing |
               controls::goRowSelect | controls::goRangeSelect | controls::goThumbTracking);
    SetLook(look_);
}

TOwnerDrawGrid::~TOwnerDrawGrid() = default;

void TOwnerDrawGrid::SetRows(const ITableRows* rows) {
    rows_ = rows;
    order_.resize(static_cast<size_t>(rows ? rows->Count() : 0));
    std::iota(order_.begin(), order_.end(), 0);
    sortColumn_ = -1;
    ResizeGrid(ColCount(), std::max(2, DataRowCount() + 1));
    if (FixedRows() != 1) SetFixedRows(1);
    ScrollTo(0, 1);
    MoveCurrentCell({0, 1}, true, false);
    InvalidateGrid();
}

void TOwnerDrawGrid::SetColumns(const TTableColumns& columns, const std::vector<int>& widths) {
    columns_ = columns;
    ResizeGrid(static_cast<int>(columns.size()), RowCount());
    if (FixedCols() != 0) SetFixedCols(0);
    for (int column = 0; column < ColCount(); ++column)
        SetColWidth(column, widths[static_cast<size_t>(column)]);
}

void TOwnerDrawGrid::SetLook(const TDataGridLook& look) {
    const auto digit = [](const TDataGridLook& of) {
        return QFontMetricsF(of.Font.Font).horizontalAdvance(u'0');
    };
    if (const double scale = digit(look) / digit(look_); scale != 1)
        for (int column = 0; column < ColCount(); ++column)
            SetColWidth(column, qRound(ColWidth(column) * scale));
    look_ = look;
    SetColor(look.Color);
    SetFixedColor(look.Color);
    SetGridFont(look.Font);
    display_.FixedFont = display_.PriceFont = look.Font;
    SetDefaultRowHeight(look.RowHeight);
    InvalidateGrid();
}

void TOwnerDrawGrid::SetPriceColors(const datacenter::TStockColors& colors) {
    priceColors_ = colors;
    InvalidateGrid();
}

std::vector<int> TOwnerDrawGrid::Widths() const {
    std::vector<int> widths;
    for (int column = 0; column < ColCount(); ++column)
        widths.push_back(ColWidth(column));
    return widths;
}

QString TOwnerDrawGrid::CellText(int column, int row) const {
    return rows_->Cell(order_[static_cast<size_t>(row)], columns_[static_cast<size_t>(column)].Field).Text;
}

QString TOwnerDrawGrid::HeadingText(int column) const {
    const QString& heading = columns_[static_cast<size_t>(column)].Heading;
    if (column != sortColumn_) return heading;
    return heading + (ascending_ ? u'↑' : u'↓');
}

void TOwnerDrawGrid::FillCellInfo(controls::TCellInfo& info) {
    info.BackColor = look_.Color;
    info.Text.clear();
    info.Alignment = controls::TCellAlignment::Centre;
    info.Kind = info.Row == 0 ? controls::TCellKind::Fixed : controls::TCellKind::Data;
    if (info.Col >= std::ssize(columns_)) return;
    if (info.Row == 0) {
        info.TextColor = look_.Font.Color;
        info.Text = HeadingText(info.Col);
        return;
    }
    if (info.Row > DataRowCount()) return;
    const TTableColumn& column = columns_[static_cast<size_t>(info.Col)];
    const pages::TDealText cell = rows_->Cell(order_[static_cast<size_t>(info.Row - 1)], column.Field);
    info.Alignment = column.Align == TTableColumn::Left     ? controls::TCellAlignment::Left
                     : column.Align == TTableColumn::Centre ? controls::TCellAlignment::Centre
                                                            : controls::TCellAlignment::Right;
    info.Text = cell.Text;
    info.TextColor = QColor::fromRgba(priceColors_.Get(cell.Color));
    if (IsSelected(info.Col, info.Row)) info.BackColor = look_.SelColor;
}

std::unique_ptr<controls::TPriceGridDraw> TOwnerDrawGrid::MakeCellPainter(controls::TXGraphic& graphic) {
    return controls::MakePriceGridDraw(0, graphic, display_);
}

void TOwnerDrawGrid::paintEvent(QPaintEvent* event) {
    TCustomGrid::paintEvent(event);
    QPainter painter(viewport());
    const TTableColumns& columns = columns_;
    painter.setPen(look_.SepColor);
    for (int column = 0; column < std::min<int>(ColCount(), static_cast<int>(columns.size())); ++column) {
        const QRect heading = CellBounds(column, 0);
        if (columns[static_cast<size_t>(column)].HasSeparator && !heading.isEmpty())
            painter.drawLine(heading.right() + 1, heading.top(), heading.right() + 1, heading.bottom());
    }
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(look_.ComeBackColor);
    painter.drawEllipse(RestoreMark);
}

void TOwnerDrawGrid::DblClick(const QPoint& point) {
    const controls::TGridCell cell = CellFromPoint(point);
    if (cell.Row != 0 || cell.Col < 0) return;
    if (point.x() <= RestoreReach && point.y() <= RestoreReach)
        RestoreOrder();
    else
        ClickHeading(cell.Col);
}

void TOwnerDrawGrid::RestoreOrder() {
    std::iota(order_.begin(), order_.end(), 0);
    sortColumn_ = -1;
    lastSortTime_ = 0;
    InvalidateGrid();
    Q_EMIT Sorted();
}

void TOwnerDrawGrid::ClickHeading(int column) {
    if (column == sortColumn_) {
        ascending_ = !ascending_;
        std::iota(order_.begin(), order_.end(), 0);
    } else {
        sortColumn_ = column;
        ascending_ = false;
    }
    if (column == 0) {
        std::iota(order_.begin(), order_.end(), 0);
        if (!ascending_) std::reverse(order_.begin(), order_.end());
        lastSortTime_ = 0;
    } else {
        QElapsedTimer timer;
        timer.start();
        Sort();
        lastSortTime_ = static_cast<int>(timer.elapsed());
    }
    InvalidateGrid();
    Q_EMIT Sorted();
}

void TOwnerDrawGrid::Sort() {
    const TTableColumn& column = columns_[static_cast<size_t>(sortColumn_)];
    if (column.IsText) {
        SortBy<QString>(
            order_, [&](int row) { return rows_->Cell(row, column.Field).Text; },
            [this](const QString& a, const QString& b) { return ascending_ ? a < b : b < a; });
    } else {
        SortBy<std::optional<double>>(
            order_, [&](int row) { return rows_->Value(row, column.Field); },
            [this](const std::optional<double>& a, const std::optional<double>& b) {
                if (!a || !b) return a.has_value() && !b;
                return ascending_ ? *a < *b : *b < *a;
            });
    }
}

}  // namespace details
