#include "controls/grid/ReportList.h"

#include <QAbstractTableModel>
#include <QHeaderView>
#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>

#include <algorithm>
#include <numeric>
#include <optional>
#include <ranges>
#include <utility>

#include "controls/Clicks.h"
#include "foundation/Texts.h"

namespace controls {

namespace {

constexpr int Margin = 8, LeastColumnWidth = 56, WidestFitted = 240, LeastSection = 20;
constexpr int ArrowHeight = 4;
constexpr int MeasuredRows = 200;  // for all of 2,000 rows, it would take a tenth of a second

/// Returns the number in a cell, which may be a percentage.
std::optional<double> NumberOf(const QString& text) {
    return foundation::ReadNumber(text.chopped(text.endsWith(u'%') ? 1 : 0));
}

/// Sorts numbers before texts, and by their value.
bool IsLess(const QString& a, const QString& b) {
    const std::optional<double> x = NumberOf(a), y = NumberOf(b);
    if (x.has_value() != y.has_value()) return x.has_value();
    return x ? *x < *y : a.compare(b, Qt::CaseInsensitive) < 0;
}

}  // namespace

class TReportList::TModel : public QAbstractTableModel {
public:
    using QAbstractTableModel::QAbstractTableModel;

    int rowCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : int(Rows.size());
    }
    int columnCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : int(Titles.size());
    }
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
        if (orientation != Qt::Horizontal) return {};
        if (role == Qt::DisplayRole) return Titles.value(section);
        const auto hasNumber = [section](const TReportRow& row) {
            return NumberOf(row.Cells.value(section)).has_value();
        };
        if (role != Qt::TextAlignmentRole ||
            std::ranges::none_of(Rows | std::views::take(MeasuredRows), hasNumber))
            return {};
        return int(Qt::AlignVCenter | Qt::AlignRight);
    }
    QVariant data(const QModelIndex& index, int role) const override {
        if (!index.isValid()) return {};  // Ctrl+C asks for the current row, even if there is none
        const TReportRow& row = Rows[index.row()];
        if (role == Qt::DisplayRole) return row.Cells.value(index.column());
        if (role == Qt::TextAlignmentRole) return Alignment(row, index.column());
        if (role != Qt::ForegroundRole) return {};
        const QColor color = row.Color.isValid() || !RowColor ? row.Color : RowColor(row.Cells);
        return color.isValid() ? color : QVariant();
    }

    void Replace(std::vector<TReportRow> rows) {
        beginResetModel();
        Rows = std::move(rows);
        endResetModel();
    }
    void Rename(const QStringList& titles) {
        beginResetModel();
        Titles = titles;
        endResetModel();
    }

    QStringList Titles;
    std::vector<TReportRow> Rows;
    TRowColor RowColor;

private:
    static QVariant Alignment(const TReportRow& row, int column) {
        return int(Qt::AlignVCenter | (NumberOf(row.Cells.value(column)) ? Qt::AlignRight : Qt::AlignLeft));
    }
};

/// Draws the arrow of the sorted column above its title, where it takes no room and is visible in every skin.
class TReportList::THeader : public QHeaderView {
public:
    explicit THeader(QWidget* parent) : QHeaderView(Qt::Horizontal, parent) {}

    /// False if the arrow is already shown.
    bool ShowSorting(int column, Qt::SortOrder order) {
        const std::pair sorting(column, order);
        if (sorting == sorting_) return false;
        sorting_ = sorting;
        viewport()->update();
        return true;
    }

protected:
    void paintSection(QPainter* painter, const QRect& rect, int column) const override {
        painter->save();
        QHeaderView::paintSection(painter, rect, column);
        painter->restore();  // the base class may have set a clip region
        if (column != sorting_.first) return;
        const int x = rect.center().x(), y = rect.top();
        const bool isUp = sorting_.second == Qt::AscendingOrder;
        painter->setPen(palette().color(QPalette::ButtonText));
        for (int row = 0; row < ArrowHeight; ++row) {
            const int half = isUp ? row : ArrowHeight - 1 - row;
            painter->drawLine(x - half, y + row, x + half, y + row);
        }
    }

private:
    std::pair<int, Qt::SortOrder> sorting_{-1, Qt::AscendingOrder};
};

TReportList::TReportList(QWidget* parent)
    : QTreeView(parent), model_(new TModel(this)), header_(new THeader(this)) {
    setHeader(header_);
    setModel(model_);
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setSelectionMode(SingleSelection);
    setHorizontalScrollMode(ScrollPerPixel);
    setMinimumHeight(48);
    TClicks::Get().Watch(*viewport());
    header()->setStretchLastSection(false);
    header()->setSectionsMovable(false);
    header()->setSectionsClickable(true);
    header()->setMinimumSectionSize(LeastSection);
    header()->setResizeContentsPrecision(MeasuredRows);
    header()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    connect(header(), &QHeaderView::sectionResized, this, [this](int column) {
        if (!widening_) usersWidths_.insert(column);
    });
    connect(header(), &QHeaderView::sectionClicked, this, [this](int column) {
        const bool again = column == sortColumn_ && sortOrder_ == Qt::AscendingOrder;
        SortBy(column, again ? Qt::DescendingOrder : Qt::AscendingOrder);
    });
}

TReportList::~TReportList() = default;

void TReportList::SetTitles(const QStringList& titles) {
    widening_ = true;
    model_->Rename(titles);
    usersWidths_.clear();
    for (int column = 0; column < titles.size(); ++column)
        setColumnWidth(column, LeastColumnWidth);
    WidenColumns();
}

const QStringList& TReportList::Titles() const {
    return model_->Titles;
}

void TReportList::SetRowColor(TRowColor color) {
    model_->RowColor = std::move(color);
}

void TReportList::SetRows(std::vector<TReportRow> rows, const QList<int>& keyCells) {
    const auto keyOf = [&](const QStringList& cells) {
        QStringList key;
        for (const int place : keyCells)
            if (place >= 0) key += cells.value(place);
        return key;
    };
    if (sortColumn_ >= 0)
        std::ranges::stable_sort(rows, [this](const TReportRow& a, const TReportRow& b) {
            const bool ascending = sortOrder_ == Qt::AscendingOrder;
            const TReportRow &first = ascending ? a : b, &second = ascending ? b : a;
            return IsLess(first.Cells.value(sortColumn_), second.Cells.value(sortColumn_));
        });
    const bool isOtherOrder = header_->ShowSorting(sortColumn_, sortOrder_);
    if (!keyCells.isEmpty() && rows == model_->Rows) return;  // some lists are refreshed every second

    // With the number of the row among those with the same key.
    QSet<std::pair<QStringList, int>> selected;
    QHash<QStringList, int> counts;
    for (int row = 0; row < model_->rowCount(); ++row)
        if (const QStringList key = keyOf(model_->Rows[row].Cells); !key.isEmpty())
            if (const int number = counts[key]++; selectionModel()->isRowSelected(row))
                selected.insert({key, number});
    const TPlaces places = GetPlaces(keyOf);
    const int top = verticalScrollBar()->value(), side = horizontalScrollBar()->value();
    isNewest_ &= !isOtherOrder && rows.size() <= Rows().size();
    const bool isAtEnd = top > 0 && !isOtherOrder && !isNewest_ && IsInSight(model_->rowCount() - 1);
    const QList<int> read = isOtherOrder ? QList<int>() : FindRead();
    QHash<QStringList, int> placeOf;
    for (const int row : read)
        placeOf[keyOf(Rows()[size_t(row)].Cells)] = row;
    placeOf.remove({});
    const int column = std::max(currentIndex().column(), 0);  // of the cell that Ctrl+C copies
    model_->Replace(std::move(rows));
    WidenColumns();
    counts.clear();
    // Else a hidden list would show the selected row at its next opening, not the newest.
    setAutoScroll(false);
    for (int row = 0; !selected.isEmpty() && row < model_->rowCount(); ++row) {
        const QStringList key = keyOf(model_->Rows[row].Cells);
        if (!selected.remove({key, counts[key]++})) continue;
        const QModelIndex index = model_->index(row, 0);
        if (!currentIndex().isValid())
            selectionModel()->setCurrentIndex(index.siblingAtColumn(column), QItemSelectionModel::NoUpdate);
        selectionModel()->select(index, QItemSelectionModel::Select | QItemSelectionModel::Rows);
    }
    setAutoScroll(true);
    executeDelayedItemsLayout();
    verticalScrollBar()->setValue(isAtEnd          ? model_->rowCount()
                                  : read.isEmpty() ? 0
                                                   : top + FindWay(placeOf, keyOf));
    horizontalScrollBar()->setValue(side);
    NoteMoved(places, keyOf);
}

bool TReportList::IsInSight(int row) const {
    const QModelIndex index = model_->index(row, 0);
    return index.isValid() && viewport()->rect().contains(visualRect(index).center());
}

QList<int> TReportList::FindRead() const {
    const int top = verticalScrollBar()->value(), chosen = selectionModel()->selectedRows().value(0).row();
    if (IsInSight(chosen) && (top > 0 || isNewest_)) return {chosen};
    QList<int> rows;
    for (int row = top; top > 0 && IsInSight(row); ++row)
        rows += row;
    return rows;
}

int TReportList::FindWay(const QHash<QStringList, int>& before, const TKeyOf& keyOf) const {
    std::vector<int> ways;
    for (int row = 0; !before.isEmpty() && row < model_->rowCount(); ++row)
        if (const auto place = before.constFind(keyOf(Rows()[size_t(row)].Cells)); place != before.cend())
            ways.push_back(row - *place);
    std::ranges::sort(ways);
    return ways.empty() ? 0 : ways[ways.size() / 2];
}

TReportList::TPlaces TReportList::GetPlaces(const TKeyOf& keyOf) const {
    TPlaces places;
    for (QModelIndex row = indexAt({0, 0}); row.isValid() && isVisible(); row = indexBelow(row)) {
        const QRect area = visualRect(row);
        if (area.top() >= viewport()->height()) break;
        const QPoint corner = viewport()->mapToGlobal(QPoint(0, area.top()));
        places.push_back(
            {QRect(corner, QSize(viewport()->width(), area.height())), keyOf(Rows()[row.row()].Cells)});
    }
    return places;
}

void TReportList::NoteMoved(const TPlaces& before, const TKeyOf& keyOf) const {
    QRegion moved;
    for (const auto& row : GetPlaces(keyOf))
        if (std::ranges::find(before, row) == before.end()) moved += row.first;
    TClicks::Get().NoteNew(viewport(), moved);
}

QList<int> TReportList::AllCells() const {
    QList<int> cells(Titles().size());
    std::iota(cells.begin(), cells.end(), 0);
    return cells;
}

const std::vector<TReportRow>& TReportList::Rows() const {
    return model_->Rows;
}

QList<QStringList> TReportList::SelectedRows() const {
    QList<QStringList> rows;
    QModelIndexList indexes = selectionModel()->selectedRows();
    std::ranges::sort(indexes, {}, &QModelIndex::row);
    for (const QModelIndex& index : indexes)
        rows += model_->Rows[index.row()].Cells;
    return rows;
}

void TReportList::Select(int row) {
    const TKeyOf allCells = std::identity();
    const TPlaces places = GetPlaces(allCells);
    setCurrentIndex(model_->index(row, 0));  // also scrolls to the row
    isNewest_ = true;
    NoteMoved(places, allCells);
}

void TReportList::SortBy(int column, Qt::SortOrder order) {
    sortColumn_ = column;
    sortOrder_ = order;
    SetRows(model_->Rows, AllCells());
}

void TReportList::ForgetSorting() {
    sortColumn_ = -1;
}

QString TReportList::WidthsText() const {
    QStringList widths;
    for (int column = 0; column < model_->columnCount(); ++column)
        widths += QString::number(columnWidth(column));
    return widths.join(u',');
}

void TReportList::ApplyWidths(const QString& text) {
    const QStringList widths = text.split(u',');
    for (int column = 0; column < std::min(model_->columnCount(), int(widths.size())); ++column) {
        const int width = widths[column].toInt();
        if (width <= 0) continue;
        // A wide column may have been widened for an earlier answer, and the next one may need more. Only a
        // column narrower than its title was certainly resized by the user.
        widening_ = width >= std::max(LeastColumnWidth, Margin + header()->sectionSizeHint(column));
        setColumnWidth(column, width);
    }
    WidenColumns();
}

QString TReportList::ToText() const {
    QString text = Titles().join(QStringLiteral("      ")) + QStringLiteral("      \r\n\r\n");
    for (const TReportRow& row : Rows())
        text += row.Cells.join(QStringLiteral("       ")) + QStringLiteral("       \r\n\r\n");
    return text;
}

QModelIndex TReportList::indexAt(const QPoint& place) const {
    const QModelIndex index = QTreeView::indexAt(place);
    return index.isValid() ? index : QTreeView::indexAt({0, place.y()});
}

void TReportList::drawRow(QPainter* painter, const QStyleOptionViewItem& option,
                          const QModelIndex& index) const {
    QStyleOptionViewItem own = option;
    if (const QColor color = Rows()[size_t(index.row())].Color; color.isValid()) {
        own.palette.setColor(QPalette::Highlight, palette().color(QPalette::Disabled, QPalette::Highlight));
        own.palette.setColor(QPalette::HighlightedText, color);
    }
    QTreeView::drawRow(painter, own, index);
}

void TReportList::WidenColumns() {
    widening_ = true;
    for (int column = 0; column < model_->columnCount(); ++column) {
        if (usersWidths_.contains(column)) continue;
        const int needed = std::max(sizeHintForColumn(column), Margin + header()->sectionSizeHint(column));
        const int width = std::clamp(needed, LeastColumnWidth, WidestFitted);
        if (columnWidth(column) < width) setColumnWidth(column, width);
    }
    widening_ = false;
}

void TReportList::keyPressEvent(QKeyEvent* event) {
    const QString text = event->text();
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        Q_EMIT EnterPressed();
    } else if (event->key() == Qt::Key_Delete && event->modifiers() == Qt::NoModifier) {
        Q_EMIT DeletePressed();
    } else if (text.size() == 1 && text[0].isLetterOrNumber() &&
               !(event->modifiers() & ~(Qt::ShiftModifier | Qt::KeypadModifier))) {
        Q_EMIT Typed(text);
    } else {
        const QStringList before = SelectedRow();
        QTreeView::keyPressEvent(event);
        if (SelectedRow() != before) Q_EMIT RowReached();
    }
}

void TReportList::mousePressEvent(QMouseEvent* event) {
    isAimed_ = TClicks::Get().IsAimed();
    // Another row was meant. Neither it nor the row selected before may be the one that Delete then cancels.
    if (!isAimed_) return clearSelection();
    setAutoScroll(false);  // else the list scrolls half a second later, and another row is under the mouse
    const QStringList before = SelectedRow();
    QTreeView::mousePressEvent(event);
    setAutoScroll(true);
    if (event->button() == Qt::LeftButton && indexAt(event->position().toPoint()).isValid())
        Q_EMIT RowPressed();
    else if (SelectedRow() != before)
        Q_EMIT RowReached();
}

void TReportList::mouseMoveEvent(QMouseEvent* event) {
    // If the rows move while the button is down, the view would select the one that is under the mouse then.
    if (selectionMode() == SingleSelection && event->buttons() != Qt::NoButton) return;
    QTreeView::mouseMoveEvent(event);
}

void TReportList::mouseDoubleClickEvent(QMouseEvent* event) {
    if (!isAimed_) return mousePressEvent(event);
    // The row of the first click is meant, even if another one has moved there since.
    if (event->button() != Qt::LeftButton || !selectionModel()->hasSelection()) return;
    Q_EMIT RowPressed();
    Q_EMIT RowDoubleClicked();
}

QItemSelectionModel::SelectionFlags TReportList::selectionCommand(const QModelIndex& index,
                                                                  const QEvent* event) const {
    // After a press on a selected row, the view would select again at the release, when another row may be
    // under the mouse.
    const bool isRelease = event && event->type() == QEvent::MouseButtonRelease;
    return isRelease && selectionMode() == SingleSelection ? QItemSelectionModel::NoUpdate
                                                           : QTreeView::selectionCommand(index, event);
}

bool TReportList::viewportEvent(QEvent* event) {
    if (event->type() == QEvent::Leave) isAimed_ = false;  // the next click is elsewhere
    return QTreeView::viewportEvent(event);
}

}  // namespace controls
