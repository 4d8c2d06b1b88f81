#pragma once

#include <QString>

class QKeyEvent;
class QWidget;

namespace dialogs {

/// Letters that find an item in a list belong together as long as an item begins with them, at any speed.
/// Qt's lists forget them after a moment: whoever types slowly would get another item, and whoever begins
/// anew at once would get none.
class TListSearch {
public:
    /// Before the widget handles the press.
    void Follow(const QWidget& widget, const QKeyEvent& press);

private:
    const QWidget* list_ = nullptr;  // where the latest key was pressed
    QString typed_;
    quint64 typedAt_ = 0;
};

}  // namespace dialogs
