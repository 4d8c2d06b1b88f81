#include "dialogs/ReachedFields.h"

#include <QFocusEvent>
#include <QLineEdit>
#include <QPointer>

namespace dialogs {

namespace {

/// Properties of windows: where the focus was when it went to another window or a menu, whether all of the
/// text is selected when it is back there, and whether keys were missed.
constexpr char Left[] = "leftField", LeftSelected[] = "leftSelected", Missed[] = "missedKeys";

/// A list, or a box for numbers or dates, has its line inside.
QLineEdit* FindLine(QWidget& field) {
    if (auto* const line = qobject_cast<QLineEdit*>(&field)) return line;
    auto* const inner = field.findChild<QLineEdit*>();
    return inner && inner->focusProxy() == &field ? inner : nullptr;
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
        window.setProperty(LeftSelected,
                           line && line->hasSelectedText() && line->selectedText() == line->text());
        return false;
    }
    const bool isBack = IsOfWindow(focus) && window.property(Left).value<QPointer<QWidget>>() == &field;
    QLineEdit* const line = FindLine(field);
    // A window that is left as soon as it is active loses what was selected.
    if (isBack && line && window.property(LeftSelected).toBool()) line->selectAll();
    if (isBack || !line || focus.reason() == Qt::MouseFocusReason) return false;
    line->deselect();  // a part that is selected would stay so
    return focus.reason() != Qt::BacktabFocusReason;
}

void LeadTo(QWidget& field) {
    for (const char* name : {Left, Missed})
        field.window()->setProperty(name, {});
    field.clearFocus();
    field.setFocus();
}

void MissKey(const QWidget& box) {
    for (QWidget* below = box.parentWidget(); below; below = below->parentWidget())
        if (below->isWindow())
            for (const char* name : {LeftSelected, Missed})
                below->setProperty(name, true);
}

bool HasMissedKeys(const QWidget& window) {
    return window.property(Missed).toBool();
}

}  // namespace dialogs
