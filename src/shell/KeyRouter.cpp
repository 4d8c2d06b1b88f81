#include "shell/KeyRouter.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QInputMethod>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTextEdit>

#include "dialogs/InputRules.h"

namespace shell {
namespace {

bool TakesText(const QObject* widget) {
    // A web page, which knows whether the caret is in one of its fields.
    if (widget->inherits("QQuickWidget")) return QInputMethod::queryFocusObject(Qt::ImEnabled, {}).toBool();
    if (const auto* combo = qobject_cast<const QComboBox*>(widget))
        return combo->isEditable() || dialogs::IsTypedPlainly(*combo);  // codes are found by typing
    return qobject_cast<const QLineEdit*>(widget) || qobject_cast<const QTextEdit*>(widget) ||
           qobject_cast<const QPlainTextEdit*>(widget) || qobject_cast<const QAbstractSpinBox*>(widget);
}

bool IsLetterOrDigit(const QString& text) {
    return text.size() == 1 && text[0].unicode() < 0x80 && text[0].isLetterOrNumber();
}

}  // namespace

TKeyRouter::TKeyRouter(QWidget& mainForm) : QObject(&mainForm), mainForm_(mainForm) {
    qApp->installEventFilter(this);
}

bool TKeyRouter::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::KeyPress || !watched->isWidgetType()) return false;
    const QWidget* focus = QApplication::focusWidget();
    // A key that nobody took is offered to the parents too: only its first stop counts.
    if (watched != (focus != nullptr ? focus : &mainForm_)) return false;
    if (static_cast<QWidget*>(watched)->window() != &mainForm_ || TakesText(watched)) return false;
    // The key that opened a message comes back to the parents when that closes, before a window is active.
    if (QApplication::activeWindow() != &mainForm_) return false;
    if (QApplication::activeModalWidget() != nullptr || QApplication::activePopupWidget() != nullptr)
        return false;

    const auto& key = static_cast<const QKeyEvent&>(*event);
    if (OnKey(key.key())) return true;
    const bool plain = (key.modifiers() & ~(Qt::ShiftModifier | Qt::KeypadModifier)) == 0;
    if (!plain || !IsLetterOrDigit(key.text())) return false;
    OnText(key.text());
    return true;
}

}  // namespace shell
