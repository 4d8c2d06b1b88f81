#pragma once

#include <QTreeWidget>

#include "quotetable/dialogs/MarketTree.h"

namespace quotetable {

/// A tree with the categories of a market. The first code of each is on the top level, with the others below
/// it.
class TCategoryTree : public QTreeWidget {
    Q_OBJECT

public:
    explicit TCategoryTree(const TDataFacade& data, QWidget* parent = nullptr);

    void SetCategories(const TMarketTypeInfo& types);
    /// Stores the tree's categories in the record.
    void TakeCategories(TMarketTypeInfo& types) const;

    bool Holds(const TPriceCode& code) const;
    /// Adds a code below `head`, or as a new category if that is nullptr.
    void Add(const TPriceCode& code, QTreeWidgetItem* head);

Q_SIGNALS:
    /// The user has dropped something on this category.
    void Dropped(QTreeWidgetItem* head);

protected:
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    const TDataFacade& data_;
};

}  // namespace quotetable
