#include "quotetable/dialogs/CategoryTree.h"

#include <QDropEvent>
#include <QTreeWidgetItemIterator>

#include "quotetable/dialogs/MarketTreeView.h"

namespace quotetable {

namespace {

const TPriceCode& CodeOf(const QTreeWidgetItem& item) {
    return static_cast<const TMarketTreeItem&>(item).GetProperty()->Codes.front();
}

}  // namespace

TCategoryTree::TCategoryTree(const TDataFacade& data, QWidget* parent) : QTreeWidget(parent), data_(data) {
    setHeaderHidden(true);
    setAcceptDrops(true);
}

void TCategoryTree::SetCategories(const TMarketTypeInfo& types) {
    clear();
    for (TMarketNode& head : BuildTypeMarketTree(types, data_))
        addTopLevelItem(new TMarketTreeItem(std::move(head)));
}

void TCategoryTree::TakeCategories(TMarketTypeInfo& types) const {
    types.RootMarkets.clear();
    types.Codes.clear();
    for (int i = 0; i < topLevelItemCount(); ++i) {
        const QTreeWidgetItem& head = *topLevelItem(i);
        types.RootMarkets.push_back({int(types.Codes.size()), false, 1 + head.childCount()});
        types.Codes.push_back(CodeOf(head));
        for (int child = 0; child < head.childCount(); ++child)
            types.Codes.push_back(CodeOf(*head.child(child)));
    }
}

bool TCategoryTree::Holds(const TPriceCode& code) const {
    for (QTreeWidgetItemIterator item(const_cast<TCategoryTree*>(this)); *item; ++item)
        if (CodeOf(**item) == code) return true;
    return false;
}

void TCategoryTree::Add(const TPriceCode& code, QTreeWidgetItem* head) {
    TMarketNode node;
    node.Text = data_.Prices().GetNameText(code.Code);
    node.Data.Codes = {code};
    node.Data.IsCode = true;
    auto* item = new TMarketTreeItem(std::move(node));
    if (!head) {
        addTopLevelItem(item);
        return;
    }
    head->addChild(item);
    head->setExpanded(true);
}

void TCategoryTree::dragEnterEvent(QDragEnterEvent* event) {
    event->acceptProposedAction();
}

void TCategoryTree::dragMoveEvent(QDragMoveEvent* event) {
    event->setAccepted(itemAt(event->position().toPoint()) != nullptr);
}

void TCategoryTree::dropEvent(QDropEvent* event) {
    QTreeWidgetItem* item = itemAt(event->position().toPoint());
    if (!item) return;
    event->setDropAction(Qt::CopyAction);  // the source keeps its lines
    event->accept();
    Q_EMIT Dropped(item->parent() ? item->parent() : item);
}

}  // namespace quotetable
