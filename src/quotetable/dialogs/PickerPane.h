#pragma once

#include <QWidget>

class QAbstractItemView;
class QTreeWidget;
class QVBoxLayout;

namespace quotetable {

class TFilterEdit;

/// The contents of windows in which the user chooses from a tree and a list: the tree at the left, the list
/// for the selected node at the right, and a filter below the list.
class TPickerPane : public QWidget {
    Q_OBJECT

public:
    explicit TPickerPane(QAbstractItemView* list, QWidget* parent = nullptr);

    QTreeWidget* TreeViewMarkets;
    TFilterEdit* EditFilter;

Q_SIGNALS:
    /// Another node or filter is set, so the list has to be filled again.
    void ListWanted();
    /// The user has pressed Enter or double-clicked a line.
    void Chosen();

protected:
    QVBoxLayout* Column;  // list and filter
};

}  // namespace quotetable
