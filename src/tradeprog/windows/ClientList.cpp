#include "tradeprog/windows/ClientList.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QScrollBar>

#include <algorithm>

#include "controls/skin/Theme.h"

namespace tradeprog {
namespace {

const QColor BuyColor{255, 80, 80}, SellColor{60, 210, 90};

/// Numbers first, by their value; everything else as text.
bool IsLess(const QString& a, const QString& b) {
    bool aNumber = false, bNumber = false;
    const double x = a.toDouble(&aNumber), y = b.toDouble(&bNumber);
    if (aNumber != bNumber) return aNumber;
    return aNumber ? x < y : a.compare(b, Qt::CaseInsensitive) < 0;
}

}  // namespace

TClientList::TRowColor SideColor(const QStringList& titles, const QString& title) {
    return [place = titles.indexOf(title)](const QStringList& row) {
        return row.value(place).contains(u'买') ? BuyColor : SellColor;
    };
}

TClientList::TClientList(const QString& name, const QStringList& titles, TRowColor color)
    : titles_(titles), color_(std::move(color)) {
    setObjectName(name);
    setColumnCount(int(titles.size()));
    setHeaderLabels(titles);
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setSelectionMode(SingleSelection);
    header()->setSectionsClickable(true);
    header()->setStretchLastSection(false);
    header()->setMinimumSectionSize(20);
    setMinimumHeight(48);
    for (int column = 0; column < titles.size(); ++column)
        setColumnWidth(column, fontMetrics().horizontalAdvance(titles[column] + QStringLiteral("000")) + 12);
    connect(header(), &QHeaderView::sectionClicked, this, [this](int column) {
        ascending_ = column == sortColumn_ ? !ascending_ : true;
        SortBy(column);
    });
    connect(this, &QTreeWidget::itemDoubleClicked, this,
            [this](QTreeWidgetItem* item) { Q_EMIT Opened(RowOf(item)); });
}

void TClientList::ShowTable(const TClientTable& table, const QString& key) {
    const qsizetype keyPlace = titles_.indexOf(key);
    const QString selected = keyPlace < 0 ? QString() : SelectedRow().value(keyPlace);
    QList<QTreeWidgetItem*> items;
    QTreeWidgetItem* current = nullptr;
    for (const QStringList& row : table.Rows) {
        auto* item = new QTreeWidgetItem(row.first(std::min(row.size(), titles_.size())));
        const QColor color = color_ ? color_(row) : QColor();
        for (int column = 0; column < titles_.size(); ++column) {
            if (color.isValid()) item->setForeground(column, color);
            bool isNumber = false;
            row.value(column).toDouble(&isNumber);
            if (isNumber) item->setTextAlignment(column, Qt::AlignRight | Qt::AlignVCenter);
        }
        if (!selected.isEmpty() && row.value(keyPlace) == selected) current = item;
        items.append(item);
    }
    const int place = verticalScrollBar()->value(), side = horizontalScrollBar()->value();
    clear();
    addTopLevelItems(items);
    if (current) setCurrentItem(current);
    header()->setSortIndicatorShown(sortColumn_ >= 0);
    if (sortColumn_ >= 0) SortBy(sortColumn_);
    executeDelayedItemsLayout();
    verticalScrollBar()->setValue(place);
    horizontalScrollBar()->setValue(side);
}

void TClientList::SortBy(int column) {
    sortColumn_ = column;
    header()->setSortIndicator(column, ascending_ ? Qt::AscendingOrder : Qt::DescendingOrder);
    header()->setSortIndicatorShown(true);
    QTreeWidgetItem* current = currentItem();
    QList<QTreeWidgetItem*> items;
    while (topLevelItemCount() > 0)
        items.append(takeTopLevelItem(0));
    std::stable_sort(items.begin(), items.end(), [&](QTreeWidgetItem* a, QTreeWidgetItem* b) {
        return ascending_ ? IsLess(a->text(column), b->text(column))
                          : IsLess(b->text(column), a->text(column));
    });
    addTopLevelItems(items);
    if (current) setCurrentItem(current);
}

QStringList TClientList::RowOf(const QTreeWidgetItem* item) const {
    QStringList row;
    for (int column = 0; item && column < columnCount(); ++column)
        row.append(item->text(column));
    return row;
}

QString TClientList::WidthsText() const {
    QStringList widths;
    for (int column = 0; column < columnCount(); ++column)
        widths.append(QString::number(columnWidth(column)));
    return widths.join(u',');
}

void TClientList::ApplyWidths(const QString& text) {
    const QStringList widths = text.split(u',');
    for (int column = 0; column < std::min<int>(columnCount(), int(widths.size())); ++column)
        if (const int width = widths[column].toInt(); width > 0) setColumnWidth(column, width);
}

QString TClientList::ToText() const {
    QString text = titles_.join(QStringLiteral("      ")) + QStringLiteral("      \r\n\r\n");
    for (int row = 0; row < topLevelItemCount(); ++row)
        text += RowOf(topLevelItem(row)).join(QStringLiteral("       ")) + QStringLiteral("       \r\n\r\n");
    return text;
}

void TClientList::keyPressEvent(QKeyEvent* event) {
    const QString text = event->text();
    if (event->key() == Qt::Key_Delete && event->modifiers() == Qt::NoModifier)
        Q_EMIT DeletePressed();
    else if (text.size() == 1 && text[0].isLetterOrNumber() && !(event->modifiers() & ~Qt::ShiftModifier))
        Q_EMIT Typed(text);
    else
        QTreeWidget::keyPressEvent(event);
}

}  // namespace tradeprog
