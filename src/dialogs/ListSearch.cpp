#include "dialogs/ListSearch.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QListView>
#include <QThread>

#include <algorithm>
#include <limits>
#include <utility>

namespace dialogs {

namespace {

/// In milliseconds. After a longer pause, a letter begins a new search if an item begins with it.
constexpr quint64 Pause = 3000;

/// The first of the items that are searched; invalid if the widget isn't a list.
QModelIndex FirstItem(const QWidget& widget) {
    if (const auto* const box = qobject_cast<const QComboBox*>(&widget))
        return box->model()->index(0, box->modelColumn(), box->rootModelIndex());
    const auto* const view = qobject_cast<const QAbstractItemView*>(&widget);
    if (!view || !view->model()) return {};
    return view->model()->index(0, std::max(view->currentIndex().column(), 0), view->rootIndex());
}

/// Chooses the item whose whole text was typed. The list's search, which begins at the present item, then
/// stays there.
void ChooseWhole(QWidget& widget, const QModelIndex& first, const QString& typed) {
    const QModelIndex item =
        first.model()->match(first, Qt::DisplayRole, typed, 1, Qt::MatchFixedString).value(0);
    const bool isOneLetter = typed.count(typed.back()) == typed.size();  // the list goes on to the next item
    if (!item.isValid() || isOneLetter) return;
    if (auto* const list = qobject_cast<QListView*>(&widget)) return list->setCurrentIndex(item);
    auto* const box = qobject_cast<QComboBox*>(&widget);
    if (!box || box->isEditable() || box->currentIndex() == item.row()) return;
    box->setCurrentIndex(item.row());
    Q_EMIT box->activated(item.row());
    Q_EMIT box->textActivated(box->currentText());
}

}  // namespace

void TListSearch::Follow(QWidget& widget, const QKeyEvent& press) {
    if (widget.windowType() == Qt::Popup) return;  // suggestions for a field, which gets the keys itself
    const QString sign = press.text();
    if (sign.isEmpty()) return;  // Shift, before a capital letter
    const bool isSame = std::exchange(list_, &widget) == &widget;
    const QModelIndex first = FirstItem(widget);
    if (!first.isValid()) return;
    const auto finds = [&first](const QString& text) {
        constexpr auto how = Qt::MatchStartsWith | Qt::MatchRecursive;
        return !first.model()->match(first, Qt::DisplayRole, text, 1, how).isEmpty();
    };
    const bool isLate = press.timestamp() - std::exchange(typedAt_, press.timestamp()) > Pause;
    const bool goesOn = isSame && finds(typed_ + sign) && !(isLate && finds(sign));
    typed_ = goesOn ? typed_ + sign : sign;
    // The list begins a new search if the time since the last letter, in whole milliseconds, is longer than
    // this interval.
    QApplication::setKeyboardInputInterval(goesOn ? std::numeric_limits<int>::max() : 0);
    if (goesOn)
        ChooseWhole(widget, first, typed_);
    else
        QThread::msleep(1);
}

}  // namespace dialogs
