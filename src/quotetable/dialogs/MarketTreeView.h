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
    /// The checked codes, and the markets and sub-markets that are checked as a whole, without what is below
    /// them: the one that the user has just clicked, and those for which `isWhole` returns true. The others
    /// only happen to have all codes checked.
    std::vector<const TMarketProperty*> CollectCheckedNodes(
        const std::function<bool(const TMarketProperty&)>& isWhole) const;

Q_SIGNALS:
    /// The user has changed check marks. Emitted once for all nodes that change together.
    void CheckChanged();

protected:
    /// Called for a click on a check box, and for the space key.
    bool edit(const QModelIndex& index, EditTrigger trigger, QEvent* event) override;

private:
    const QTreeWidgetItem* clicked_ = nullptr;
    bool toldChange_ = false;
};

}  // namespace quotetable
