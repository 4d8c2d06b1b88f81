#pragma once

#include <QWidget>

class QAbstractItemView;
class QTreeWidget;
class QVBoxLayout;

namespace quotetable {

class TFilterEdit;

/// The inside of every window where something is chosen by its place: a tree at the left, at the right the
/// list of what stands at the tree's current node, and a filter below the list.
class TPickerPane : public QWidget {
    Q_OBJECT

public:
    explicit TPickerPane(QAbstractItemView* list, QWidget* parent = nullptr);

    QTreeWidget* TreeViewMarkets;
    TFilterEdit* EditFilter;

Q_SIGNALS:
    /// The list is to be filled: the node or the filter is another one.
    void ListWanted();
    /// Enter or a double click on a line.
    void Chosen();

protected:
    QVBoxLayout* Column;  // list and filter
};

}  // namespace quotetable
