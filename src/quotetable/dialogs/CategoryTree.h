#pragma once

#include <QTreeWidget>

#include "quotetable/dialogs/MarketTree.h"

namespace quotetable {

/// The categories of a market: each code on top heads the codes below it.
class TCategoryTree : public QTreeWidget {
    Q_OBJECT

public:
    explicit TCategoryTree(const TDataFacade& data, QWidget* parent = nullptr);

    void SetCategories(const TMarketTypeInfo& types);
    /// Puts the tree's categories into the record.
    void TakeCategories(TMarketTypeInfo& types) const;

    bool Holds(const TPriceCode& code) const;
    /// Below `head`, without one as a new category.
    void Add(const TPriceCode& code, QTreeWidgetItem* head);

Q_SIGNALS:
    /// Something was dropped into the category.
    void Dropped(QTreeWidgetItem* head);

protected:
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    const TDataFacade& data_;
};

}  // namespace quotetable
