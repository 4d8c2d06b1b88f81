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
    // A web page accepts input methods only while the cursor is in one of its text fields.
    if (widget->inherits("QQuickWidget")) return QInputMethod::queryFocusObject(Qt::ImEnabled, {}).toBool();
    if (const auto* combo = qobject_cast<const QComboBox*>(widget))
        return combo->isEditable() || dialogs::IsTypedPlainly(*combo);  // a list in which codes are typed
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
    // Qt offers an unused key to the parent widgets as well. Only the first receiver counts.
    if (watched != (focus != nullptr ? focus : &mainForm_)) return false;
    if (static_cast<QWidget*>(watched)->window() != &mainForm_ || TakesText(watched)) return false;
    // If a key has opened a message box, Qt offers it to the parent widgets when the box closes. The main
    // window isn't active again by then.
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
