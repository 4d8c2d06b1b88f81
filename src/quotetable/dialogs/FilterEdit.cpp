#include "quotetable/dialogs/FilterEdit.h"

#include <QAbstractItemView>
#include <QKeyEvent>

#include "foundation/Texts.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

bool IsEnter(const QKeyEvent& event) {
    return event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter;
}

}  // namespace

TFilterEdit::TFilterEdit(QAbstractItemView& list) : list_(list) {
    setPlaceholderText(PriceText(cUnitCustomMarketFilterEditHint));
    setClearButtonEnabled(true);
    setInputMethodHints(Qt::ImhLatinOnly);  // the user may type initials
    TakeLettersOf(list);
}

bool TFilterEdit::Accepts(const QString& text) const {
    const QString wanted = this->text().trimmed();
    return text.contains(wanted, Qt::CaseInsensitive) ||
           foundation::TextToInitials(text).contains(wanted, Qt::CaseInsensitive);
}

void TFilterEdit::Choose() {
    if (list_.currentIndex().isValid()) Q_EMIT Chosen();
}

void TFilterEdit::keyPressEvent(QKeyEvent* event) {
    if (IsEnter(*event)) {
        Choose();
        return;
    }
    if (event->key() == Qt::Key_Escape && !text().isEmpty())
        return clear();  // the next one closes the window
    const bool isUp = event->key() == Qt::Key_Up;
    if (event->modifiers() & ~Qt::KeypadModifier || (!isUp && event->key() != Qt::Key_Down))
        return QLineEdit::keyPressEvent(event);
    const int row = list_.currentIndex().row() + (isUp ? -1 : 1);
    const QModelIndex next = list_.model()->index(row, 0);
    if (next.isValid()) list_.setCurrentIndex(next);
}

bool TFilterEdit::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return QLineEdit::eventFilter(watched, event);
    const auto& key = static_cast<const QKeyEvent&>(*event);
    if (IsEnter(key)) {
        // In another control, Enter only moves the focus to the filter. It must not close the window before
        // the user has chosen something.
        if (watched == &list_)
            Choose();
        else
            setFocus();
        return true;
    }
    const QString typed = key.text();
    if (isHidden() || key.modifiers() & (Qt::ControlModifier | Qt::AltModifier) || typed.size() != 1 ||
        !typed[0].isLetterOrNumber())
        return false;
    setFocus();
    setText(typed);
    return true;
}

}  // namespace quotetable
