#include "controls/grid/ReportList.h"

#include <QAbstractTableModel>
#include <QApplication>
#include <QHeaderView>
#include <QKeyEvent>
#include <QScrollBar>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>
#include <utility>

#include "controls/RestingMouse.h"

namespace controls {

namespace {

constexpr int Margin = 8, LeastColumnWidth = 56, WidestFitted = 240, LeastSection = 20;
constexpr int MeasuredRows = 200;  // a tenth of a second for 2,000 rows otherwise

/// Of a share like 12.5% too. Nothing for a text; "inf" and "nan" are words of a user.
std::optional<double> NumberOf(const QString& text) {
    bool isNumber = false;
    const double number = QStringView(text).chopped(text.endsWith(u'%') ? 1 : 0).toDouble(&isNumber);
    return isNumber && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

/// Numbers first, by their value; everything else as text.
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
        if (role == Qt::TextAlignmentRole && !Rows.empty()) return Alignment(Rows.front(), section);
        return {};
    }
    QVariant data(const QModelIndex& index, int role) const override {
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

TReportList::TReportList(QWidget* parent) : QTreeView(parent), model_(new TModel(this)) {
    setModel(model_);
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setSelectionMode(SingleSelection);
    setHorizontalScrollMode(ScrollPerPixel);
    setMinimumHeight(48);
    TRestingMouse::Get().Watch(*viewport());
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
    QSet<QStringList> selected;
    for (const QStringList& cells : SelectedRows())
        selected.insert(keyOf(cells));
    selected.remove({});
    const auto isInSight = [this](const QModelIndex& index) {
        return viewport()->rect().contains(visualRect(index).center());
    };
    const QModelIndexList before = selectionModel() ? selectionModel()->selectedRows() : QModelIndexList();
    const bool wasInSight = !before.isEmpty() && isInSight(before[0]);
    if (sortColumn_ >= 0)
        std::ranges::stable_sort(rows, [this](const TReportRow& a, const TReportRow& b) {
            const bool ascending = sortOrder_ == Qt::AscendingOrder;
            const TReportRow &first = ascending ? a : b, &second = ascending ? b : a;
            return IsLess(first.Cells.value(sortColumn_), second.Cells.value(sortColumn_));
        });
    header()->setSortIndicator(sortColumn_, sortOrder_);
    header()->setSortIndicatorShown(sortColumn_ >= 0);
    if (!keyCells.isEmpty() && rows == model_->Rows) return;  // a list may be shown anew each second

    const QPoint mouse = isVisible() ? QCursor::pos() : QPoint();
    const auto keyUnderMouse = [&] {
        const QModelIndex index = IndexUnder(mouse);
        return index.isValid() ? keyOf(model_->Rows[index.row()].Cells) : QStringList();
    };
    const QStringList keyBefore = keyUnderMouse();
    const int place = verticalScrollBar()->value(), side = horizontalScrollBar()->value();
    model_->Replace(std::move(rows));
    WidenColumns();
    for (int row = 0; !selected.isEmpty() && row < model_->rowCount(); ++row) {
        if (!selected.remove(keyOf(model_->Rows[row].Cells))) continue;
        const QModelIndex index = model_->index(row, 0);
        if (!currentIndex().isValid())
            selectionModel()->setCurrentIndex(index, QItemSelectionModel::NoUpdate);
        selectionModel()->select(index, QItemSelectionModel::Select | QItemSelectionModel::Rows);
    }
    executeDelayedItemsLayout();
    verticalScrollBar()->setValue(place);
    horizontalScrollBar()->setValue(side);
    // A list may put a new row elsewhere than it stood until now: the user goes on seeing it.
    const QModelIndexList after = selectionModel()->selectedRows();
    if (wasInSight && !after.isEmpty() && !isInSight(after[0])) scrollTo(after[0]);
    if (keyUnderMouse() != keyBefore) TRestingMouse::Get().NoteNew(mouse);
}

QModelIndex TReportList::IndexUnder(const QPoint& mouse) const {
    const QPoint place = viewport()->mapFromGlobal(mouse);
    const bool isThere = isVisible() && viewport()->rect().contains(place) &&
                         QApplication::widgetAt(mouse) == viewport();  // not behind another window
    return isThere ? indexAt(place) : QModelIndex();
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
    const QPoint mouse = QCursor::pos();
    const QModelIndex before = IndexUnder(mouse);
    setCurrentIndex(model_->index(row, 0));  // scrolls
    if (IndexUnder(mouse) != before) TRestingMouse::Get().NoteNew(mouse);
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
        // A wide one may be what an earlier answer needed: the next one may need more. Only a column
        // narrower than its title is certainly the user's.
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

void TReportList::WidenColumns() {
    widening_ = true;
    header()->setSortIndicatorShown(false);  // its arrow must not widen the column that is sorted
    for (int column = 0; column < model_->columnCount(); ++column) {
        if (usersWidths_.contains(column)) continue;
        const int needed = std::max(sizeHintForColumn(column), Margin + header()->sectionSizeHint(column));
        const int width = std::clamp(needed, LeastColumnWidth, WidestFitted);
        if (columnWidth(column) < width) setColumnWidth(column, width);
    }
    header()->setSortIndicatorShown(sortColumn_ >= 0);
    widening_ = false;
}

void TReportList::keyPressEvent(QKeyEvent* event) {
    const QString text = event->text();
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        Q_EMIT EnterPressed();
    } else if (event->key() == Qt::Key_Delete && event->modifiers() == Qt::NoModifier) {
        Q_EMIT DeletePressed();
    } else if (text.size() == 1 && text[0].isLetterOrNumber() && !(event->modifiers() & ~Qt::ShiftModifier)) {
        Q_EMIT Typed(text);
    } else {
        QTreeView::keyPressEvent(event);
    }
}

void TReportList::mousePressEvent(QMouseEvent* event) {
    isAimed_ = !TRestingMouse::Get().IsOnNew(*event);
    QTreeView::mousePressEvent(event);
    if (event->button() == Qt::LeftButton && indexAt(event->position().toPoint()).isValid())
        Q_EMIT RowPressed();
}

void TReportList::mouseMoveEvent(QMouseEvent* event) {
    // The pressed row would give the selection to another one that has come under the mouse.
    if (selectionMode() == SingleSelection && event->buttons() != Qt::NoButton) return;
    QTreeView::mouseMoveEvent(event);
}

void TReportList::mouseDoubleClickEvent(QMouseEvent* event) {
    const QModelIndex index = indexAt(event->position().toPoint());
    const bool isSelected = index.isValid() && selectionModel()->isSelected(index);
    if (!isAimed_ || (!isSelected && !TRestingMouse::Get().IsOnNew(*event))) {
        QMouseEvent press(QEvent::MouseButtonPress, event->position(), event->scenePosition(),
                          event->globalPosition(), event->button(), event->buttons(), event->modifiers());
        return mousePressEvent(&press);
    }
    // The row of the first click is meant, also when another one has come there since.
    if (event->button() != Qt::LeftButton || !selectionModel()->hasSelection()) return;
    Q_EMIT RowPressed();
    Q_EMIT RowDoubleClicked();
}

bool TReportList::viewportEvent(QEvent* event) {
    if (event->type() == QEvent::Leave) isAimed_ = false;  // what is clicked next isn't here
    return QTreeView::viewportEvent(event);
}

}  // namespace controls
