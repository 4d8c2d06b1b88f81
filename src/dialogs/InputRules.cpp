#include "dialogs/InputRules.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QDateTimeEdit>
#include <QKeyEvent>
#include <QLineEdit>
#include <QWheelEvent>

#include <algorithm>
#include <utility>

#include "controls/NumberLine.h"
#include "controls/WheelNotches.h"

namespace dialogs {

namespace {

/// Changes the number by whole notches of the wheel. For a part of a notch, Qt would select the text while
/// the user is typing. Returns false if Qt can handle the event itself.
bool TurnNumber(QWidget& box, QWheelEvent& event) {
    if (!controls::IsTurned(box)) {
        event.ignore();
        return true;
    }
    const int notches = controls::TakeNotches(box, event);
    const QPoint turn(0, notches * QWheelEvent::DefaultDeltasPerStep);
    if (notches != 0 && event.angleDelta() == turn) return false;
    event.accept();
    if (notches == 0) return true;
    QWheelEvent whole(event.position(), event.globalPosition(), {}, turn, event.buttons(), event.modifiers(),
                      Qt::NoScrollPhase, event.inverted());
    whole.setTimestamp(event.timestamp());
    QCoreApplication::sendEvent(&box, &whole);
    return true;
}

/// The keypad's keys without NumLock, in the order of `KeypadSigns`.
constexpr int KeypadKeys[]{Qt::Key_Insert, Qt::Key_End,    Qt::Key_Down,  Qt::Key_PageDown,
                           Qt::Key_Left,   Qt::Key_Clear,  Qt::Key_Right, Qt::Key_Home,
                           Qt::Key_Up,     Qt::Key_PageUp, Qt::Key_Delete};
constexpr char16_t KeypadSigns[] = u"0123456789.";

/// Types the digit of a keypad key that was pressed without NumLock. Returns false for other keys, and in
/// fields that use the key as it is.
bool TypeByKeypad(QWidget& field, QKeyEvent& press) {
    const auto* const key = std::ranges::find(KeypadKeys, press.key());
    const Qt::KeyboardModifiers others = Qt::ControlModifier | Qt::AltModifier;
    if (key == std::end(KeypadKeys) || !(press.modifiers() & Qt::KeypadModifier) ||
        press.modifiers() & others || !IsTypedPlainly(field))
        return false;
    press.accept();
    if (press.type() == QEvent::ShortcutOverride) return true;
    const QChar sign = KeypadSigns[key - KeypadKeys];
    QKeyEvent typed(press.type(), sign.unicode(), Qt::KeypadModifier, sign, press.isAutoRepeat());
    typed.setTimestamp(press.timestamp());
    QCoreApplication::sendEvent(&field, &typed);
    return true;
}

/// Types into the field of a box although its list is open. By itself, the list would choose an item that
/// begins with the latest character: 20 for 12.
bool TypeIntoField(const QWidget& list, const QKeyEvent& press) {
    auto* const box = qobject_cast<QComboBox*>(list.window()->parentWidget());
    if (!box || !box->isEditable() || press.text().isEmpty() || !press.text()[0].isPrint()) return false;
    box->hidePopup();
    box->lineEdit()->selectAll();
    QKeyEvent typed(press.type(), press.key(), press.modifiers(), press.text());
    QCoreApplication::sendEvent(box->lineEdit(), &typed);
    return true;
}

/// Pastes a cell of a spreadsheet without the line end behind it, for which Qt would insert a sign.
bool PasteCell(QLineEdit& field) {
    QString text = QApplication::clipboard()->text();
    if (text.count(u'\n') != 1 || !text.endsWith(u'\n') || field.isReadOnly()) return false;
    field.insert(text.remove(u'\r').chopped(1));
    return true;
}

/// Lets the first Up or Down in a list select its first row. When a list gets the focus, Qt makes that row
/// the current one without selecting it, and the key would go on to the second one.
void BeginAtFirstRow(QAbstractItemView& list, const QKeyEvent& press) {
    const bool isArrow = press.key() == Qt::Key_Up || press.key() == Qt::Key_Down;
    const QModelIndex current = list.currentIndex();
    if (isArrow && current.isValid() && current.row() == 0 && current.parent() == list.rootIndex() &&
        list.selectionMode() != QAbstractItemView::NoSelection && !list.selectionModel()->hasSelection())
        list.selectionModel()->clearCurrentIndex();
}

}  // namespace

bool IsTypedPlainly(const QWidget& field) {
    for (const QWidget* box : {&field, static_cast<const QWidget*>(field.parentWidget())})
        if (qobject_cast<const QAbstractSpinBox*>(box)) return true;
    const QWidget* line = &field;
    // `field` may also be the open list of a combo box, in a window that belongs to the box.
    for (const QWidget* owner : {line, static_cast<const QWidget*>(field.window()->parentWidget())})
        if (const auto* const list = qobject_cast<const QComboBox*>(owner))
            line = list->lineEdit() ? list->lineEdit() : owner;
    return qobject_cast<const controls::TNumberLine*>(line) ||
           line->inputMethodHints() & (Qt::ImhExclusiveInputMask | Qt::ImhHiddenText);
}

bool IsStray(const QObject& receiver, const QEvent& event) {
    if (event.type() != QEvent::MouseButtonPress && event.type() != QEvent::MouseButtonRelease &&
        event.type() != QEvent::MouseButtonDblClick)
        return false;
    const Qt::MouseButton button = static_cast<const QMouseEvent&>(event).button();
    if (const auto* const line = qobject_cast<const QLineEdit*>(&receiver))
        return button == Qt::MiddleButton && IsTypedPlainly(*line);
    return event.type() == QEvent::MouseButtonDblClick && button != Qt::LeftButton &&
           qobject_cast<const QAbstractItemView*>(receiver.parent());
}

TInputRules::TInputRules() {
    qApp->installEventFilter(this);
}

bool TInputRules::EndPart(QDateTimeEdit& date, const QKeyEvent& press) {
    if (press.key() == Qt::Key_Shift) return false;  // comes before a colon
    const QString sign = press.text();
    if (sign.isEmpty() || !sign[0].isPrint()) return typedPart_ = -1, false;
    const QLineEdit& line = *date.findChild<QLineEdit*>();
    // Qt ignores what is typed while everything is selected.
    if (line.selectedText() == line.text()) date.setSelectedSection(date.sectionAt(0));
    const int part = date.currentSectionIndex(), before = std::exchange(typedPart_, -1);
    if (sign[0].isLetterOrNumber()) {
        typedPart_ = part;
        // Qt ignores digits in a part that is complete, as after Home. So they replace that part.
        if (before < 0 && !line.hasSelectedText() && line.text().size() == date.displayFormat().size())
            date.setSelectedSection(date.currentSection());
        return false;
    }
    const bool hasMovedOn = before >= 0 && before < part;
    if (!hasMovedOn && part + 1 < date.sectionCount()) date.setSelectedSection(date.sectionAt(part + 1));
    return true;
}

bool TInputRules::eventFilter(QObject* watched, QEvent* event) {
    if (!watched->isWidgetType()) return false;
    auto& widget = static_cast<QWidget&>(*watched);
    const auto isNumber = [&] { return qobject_cast<QAbstractSpinBox*>(&widget) != nullptr; };
    const auto isList = [&] { return qobject_cast<QComboBox*>(&widget) != nullptr; };
    switch (event->type()) {
        case QEvent::ShortcutOverride:
            return TypeByKeypad(widget, static_cast<QKeyEvent&>(*event));
        case QEvent::KeyPress:
            if (TypeByKeypad(widget, static_cast<QKeyEvent&>(*event))) return true;
            if (auto* const date = qobject_cast<QDateTimeEdit*>(&widget)) {
                const auto& press = static_cast<const QKeyEvent&>(*event);
                // Tab and Shift+Tab leave the field. Qt would go to the next part first.
                if (press.key() == Qt::Key_Tab)
                    date->setSelectedSection(date->sectionAt(date->sectionCount() - 1));
                if (press.key() == Qt::Key_Backtab) date->setSelectedSection(date->sectionAt(0));
                if (press.matches(QKeySequence::Paste)) {
                    date->selectAll();  // Qt pastes no date into a part
                    if (PasteCell(*date->findChild<QLineEdit*>())) return true;
                }
                return EndPart(*date, press);
            }
            if (auto* const line = qobject_cast<QLineEdit*>(&widget);
                line && static_cast<const QKeyEvent&>(*event).matches(QKeySequence::Paste) &&
                !qobject_cast<controls::TNumberLine*>(line) && PasteCell(*line))
                return true;
            if (TypeIntoField(widget, static_cast<const QKeyEvent&>(*event))) return true;
            if (auto* const list = qobject_cast<QAbstractItemView*>(&widget))
                BeginAtFirstRow(*list, static_cast<const QKeyEvent&>(*event));
            search_.Follow(widget, static_cast<const QKeyEvent&>(*event));
            return false;
        case QEvent::MouseButtonRelease:
            // Qt ignores digits in a part of a date that is complete. So a click selects the part, and digits
            // replace it. A click behind the date means the whole date.
            if (auto* const date = qobject_cast<QDateTimeEdit*>(widget.parentWidget())) {
                typedPart_ = -1;
                constexpr int Margin = 6;
                const int end = Margin + widget.fontMetrics().horizontalAdvance(date->text());
                const bool isBehind = static_cast<QMouseEvent*>(event)->position().x() > end;
                QMetaObject::invokeMethod(
                    date,
                    [date, isBehind] {
                        date->setSelectedSection(isBehind ? date->sectionAt(0) : date->currentSection());
                    },
                    Qt::QueuedConnection);
            }
            return false;
        case QEvent::FocusIn:
            // The user types a date from its first part on. Qt selects the last one after Shift+Tab.
            if (auto* const date = qobject_cast<QDateTimeEdit*>(&widget);
                date && static_cast<QFocusEvent*>(event)->reason() == Qt::BacktabFocusReason)
                QMetaObject::invokeMethod(
                    date, [date] { date->setSelectedSection(date->sectionAt(0)); }, Qt::QueuedConnection);
            return false;
        case QEvent::InputMethodQuery:
            if (!IsTypedPlainly(widget)) return false;
            watched->event(event);
            static_cast<QInputMethodQueryEvent*>(event)->setValue(Qt::ImEnabled, false);
            return true;
        case QEvent::Polish:
            // The wheel must not move the focus, as the user may be typing in another field.
            if (widget.focusPolicy() == Qt::WheelFocus && (isNumber() || isList()))
                widget.setFocusPolicy(Qt::StrongFocus);
            // By default, a list scrolls when a row at its edge is pressed, so that a click hits another row.
            if (auto* const items = qobject_cast<QAbstractItemView*>(&widget)) items->setAutoScrollMargin(0);
            return false;
        case QEvent::Wheel:
            if (isNumber()) return TurnNumber(widget, *static_cast<QWheelEvent*>(event));
            if (!isList()) return false;
            event->ignore();  // the user might not notice that he changes the choice
            return true;
        default:
            return false;
    }
}

}  // namespace dialogs
