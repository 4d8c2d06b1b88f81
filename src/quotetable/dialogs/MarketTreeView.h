#pragma once

#include <QTreeWidget>

#include "quotetable/dialogs/MarketTree.h"

namespace quotetable {

/// An item in a tree of markets, with its data.
class TMarketTreeItem : public QTreeWidgetItem {
public:
    /// Also creates the items below it.
    explicit TMarketTreeItem(TMarketNode node);

    /// nullptr for a folder.
    const TMarketProperty* GetProperty() const { return kind_ == EMarketNode::Property ? &data_ : nullptr; }
    EMarketNode GetKind() const { return kind_; }

private:
    TMarketProperty data_;
    EMarketNode kind_;
};

/// A tree of markets, sub-markets and codes with check boxes. Checking a node also checks all nodes below it.
class TFrmMyTreeView : public QTreeWidget {
    Q_OBJECT

public:
    explicit TFrmMyTreeView(QWidget* parent = nullptr);

    void SetNodes(std::vector<TMarketNode> nodes);
    /// Checks the nodes for which `isChecked` returns true, with all nodes below them. Unchecks all others.
    void SyncCheckStates(const std::function<bool(const TMarketProperty&)>& isChecked);
    /// The checked nodes, without those below another checked node.
    std::vector<const TMarketProperty*> CollectCheckedNodes() const;

Q_SIGNALS:
    /// The user has changed check marks. Emitted once for all nodes that change together.
    void CheckChanged();

private:
    bool toldChange_ = false;
};

}  // namespace quotetable
