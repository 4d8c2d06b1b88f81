#include "dialogs/ReachedFields.h"

#include <QApplication>
#include <QFocusEvent>
#include <QLineEdit>
#include <QPointer>

namespace dialogs {

namespace {

/// Window properties: the field that had the focus when the window was left, and whether to select its whole
/// text on return.
constexpr char Left[] = "leftField", LeftSelected[] = "leftSelected";

/// The field itself, or the line edit inside a combo box, spin box or date box.
QLineEdit* FindLine(QWidget& field) {
    if (auto* const line = qobject_cast<QLineEdit*>(&field)) return line;
    auto* const inner = field.findChild<QLineEdit*>();
    return inner && inner->focusProxy() == &field ? inner : nullptr;
}

/// Whether the line has a number, and a message or question has just opened in front of it. After reading
/// that, users type numbers from the beginning, so that the earlier digits must not remain.
bool IsInterruptedNumber(const QLineEdit& line) {
    const QWidget* const box = QApplication::activeModalWidget();
    bool isNumber = false;
    line.text().toDouble(&isNumber);
    return isNumber && box && box != line.window();
}

}  // namespace

bool IsOfWindow(const QFocusEvent& event) {
    return event.reason() == Qt::ActiveWindowFocusReason || event.reason() == Qt::PopupFocusReason;
}

bool IsReached(QObject& receiver, const QEvent& event) {
    if (event.type() != QEvent::FocusIn && event.type() != QEvent::FocusOut) return false;
    if (!receiver.isWidgetType()) return false;
    auto& field = static_cast<QWidget&>(receiver);
    QWidget& window = *field.window();
    const auto& focus = static_cast<const QFocusEvent&>(event);
    if (event.type() == QEvent::FocusOut) {
        window.setProperty(Left, IsOfWindow(focus) ? QVariant::fromValue(QPointer(&field)) : QVariant());
        const QLineEdit* const line = FindLine(field);
        const bool isSelected = line && line->hasSelectedText() && line->selectedText() == line->text();
        window.setProperty(LeftSelected, isSelected || (line && IsInterruptedNumber(*line)));
        return false;
    }
    const bool isBack = IsOfWindow(focus) && window.property(Left).value<QPointer<QWidget>>() == &field;
    QLineEdit* const line = FindLine(field);
    // Qt drops the selection of a window that is left right after it was activated.
    if (isBack && line && window.property(LeftSelected).toBool()) line->selectAll();
    if (isBack || !line || focus.reason() == Qt::MouseFocusReason) return false;
    line->deselect();  // else Qt would keep a partial selection
    return focus.reason() != Qt::BacktabFocusReason;
}

void FocusAndSelect(QWidget& field) {
    field.window()->setProperty(Left, {});
    field.clearFocus();
    field.setFocus();
}

void SelectOnReturn(QWidget& window) {
    window.setProperty(LeftSelected, true);
}

void NoteSwallowedKey(const QWidget& box) {
    for (QWidget* below = box.parentWidget(); below; below = below->parentWidget())
        if (below->isWindow()) SelectOnReturn(*below);
}

}  // namespace dialogs
