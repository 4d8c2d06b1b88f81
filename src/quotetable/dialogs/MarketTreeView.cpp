#include "quotetable/dialogs/MarketTreeView.h"

#include <QTreeWidgetItemIterator>

namespace quotetable {

TMarketTreeItem::TMarketTreeItem(TMarketNode node)
    : QTreeWidgetItem({node.Text}, UserType), data_(std::move(node.Data)), kind_(node.Kind) {
    QList<QTreeWidgetItem*> children;
    for (TMarketNode& child : node.Children)
        children.append(new TMarketTreeItem(std::move(child)));
    addChildren(children);
}

TFrmMyTreeView::TFrmMyTreeView(QWidget* parent) : QTreeWidget(parent) {
    setHeaderHidden(true);
    setUniformRowHeights(true);
    connect(this, &QTreeWidget::itemChanged, this, [this] {
        if (std::exchange(toldChange_, true)) return;
        const auto tell = [this] {
            toldChange_ = false;
            Q_EMIT CheckChanged();
        };
        QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
    });
}

bool TFrmMyTreeView::edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) {
    clicked_ = itemFromIndex(index);
    return QTreeWidget::edit(index, trigger, event);
}

void TFrmMyTreeView::SetNodes(std::vector<TMarketNode> nodes) {
    const QSignalBlocker blocker(this);
    clear();
    QList<QTreeWidgetItem*> items;
    for (TMarketNode& node : nodes)
        items.append(new TMarketTreeItem(std::move(node)));
    addTopLevelItems(items);
    for (QTreeWidgetItemIterator item(this); *item; ++item) {
        (*item)->setFlags((*item)->flags() | Qt::ItemIsAutoTristate | Qt::ItemIsUserCheckable);
        (*item)->setCheckState(0, Qt::Unchecked);
    }
}

void TFrmMyTreeView::SyncCheckStates(const std::function<bool(const TMarketProperty&)>& isChecked) {
    const QSignalBlocker blocker(this);
    for (int i = 0; i < topLevelItemCount(); ++i)
        topLevelItem(i)->setCheckState(0, Qt::Unchecked);
    for (QTreeWidgetItemIterator item(this); *item; ++item) {
        const TMarketProperty* data = static_cast<TMarketTreeItem*>(*item)->GetProperty();
        if (data && isChecked(*data)) (*item)->setCheckState(0, Qt::Checked);
    }
}

std::vector<const TMarketProperty*> TFrmMyTreeView::CollectCheckedNodes(
    const std::function<bool(const TMarketProperty&)>& isWhole) const {
    std::vector<const TMarketProperty*> checked;
    const std::function<void(QTreeWidgetItem*)> collect = [&](QTreeWidgetItem* item) {
        const Qt::CheckState state = item->checkState(0);
        const TMarketProperty* data = static_cast<TMarketTreeItem*>(item)->GetProperty();
        if (state == Qt::Checked && data && (data->IsCode || item == clicked_ || isWhole(*data))) {
            checked.push_back(data);
        } else if (state != Qt::Unchecked) {
            for (int i = 0; i < item->childCount(); ++i)
                collect(item->child(i));
        }
    };
    for (int i = 0; i < topLevelItemCount(); ++i)
        collect(topLevelItem(i));
    return checked;
}

}  // namespace quotetable
