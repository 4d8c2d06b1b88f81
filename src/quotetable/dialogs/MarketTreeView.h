#pragma once

#include <QTreeWidget>

#include "quotetable/dialogs/MarketTree.h"

namespace quotetable {

/// A node of a tree of markets, with what stands behind it.
class TMarketTreeItem : public QTreeWidgetItem {
public:
    /// With everything below it.
    explicit TMarketTreeItem(TMarketNode node);

    /// nullptr for a folder.
    const TMarketProperty* GetProperty() const { return kind_ == EMarketNode::Property ? &data_ : nullptr; }
    EMarketNode GetKind() const { return kind_; }

private:
    TMarketProperty data_;
    EMarketNode kind_;
};

/// Markets, sub-markets and codes with check boxes that follow each other: a checked node stands for all
/// below it.
class TFrmMyTreeView : public QTreeWidget {
    Q_OBJECT

public:
    explicit TFrmMyTreeView(QWidget* parent = nullptr);

    void SetNodes(std::vector<TMarketNode> nodes);
    /// Checks the nodes that the answer names, with all below them, and no others.
    void SyncCheckStates(const std::function<bool(const TMarketProperty&)>& isChecked);
    /// What is checked, without what lies below a checked node.
    std::vector<const TMarketProperty*> CollectCheckedNodes() const;

Q_SIGNALS:
    /// The user changed check marks; once, however many nodes followed.
    void CheckChanged();

private:
    bool toldChange_ = false;
};

}  // namespace quotetable
