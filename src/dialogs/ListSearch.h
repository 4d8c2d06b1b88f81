#pragma once

#include <QString>

class QKeyEvent;
class QWidget;

namespace dialogs {

/// Lets the user choose a list item by typing its first letters, at any speed: a letter continues the search
/// as long as an item begins with the whole text, and otherwise begins a new one. Qt's lists only go by the
/// time between two letters, so a slow user would get another item, and a quick second search would find
/// none. They would also stay at RB11 when the user has typed RB1.
class TListSearch {
public:
    /// To be called before the widget handles the key press.
    void Follow(QWidget& widget, const QKeyEvent& press);

private:
    const QWidget* list_ = nullptr;  // where the latest key was pressed
    QString typed_;
    quint64 typedAt_ = 0;
};

}  // namespace dialogs
