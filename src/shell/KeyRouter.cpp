#include "shell/KeyRouter.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QHash>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTextEdit>

namespace shell {
namespace {

bool TakesText(const QObject* widget) {
    if (const auto* combo = qobject_cast<const QComboBox*>(widget)) return combo->isEditable();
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

int TKeyRouter::ToKeyCode(const QKeyEvent& event) {
    static const QHash<int, int> codes{
        {Qt::Key_Backspace, 8}, {Qt::Key_Tab, 9},     {Qt::Key_Return, 13},   {Qt::Key_Enter, 13},
        {Qt::Key_Escape, 27},   {Qt::Key_PageUp, 33}, {Qt::Key_PageDown, 34}, {Qt::Key_End, 35},
        {Qt::Key_Home, 36},     {Qt::Key_Left, 37},   {Qt::Key_Up, 38},       {Qt::Key_Right, 39},
        {Qt::Key_Down, 40},     {Qt::Key_Insert, 45}, {Qt::Key_Delete, 46},
    };
    const int key = event.key();
    if (key >= Qt::Key_F1 && key <= Qt::Key_F12) return 112 + key - Qt::Key_F1;
    return codes.value(key, key < 0x100 ? key : 0);  // letters and digits have the same numbers
}

bool TKeyRouter::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::KeyPress || !watched->isWidgetType()) return false;
    const QWidget* focus = QApplication::focusWidget();
    // A key that nobody took is offered to the parents too: only its first stop counts.
    if (watched != (focus != nullptr ? focus : &mainForm_)) return false;
    if (static_cast<QWidget*>(watched)->window() != &mainForm_ || TakesText(watched)) return false;
    if (QApplication::activeModalWidget() != nullptr || QApplication::activePopupWidget() != nullptr)
        return false;

    const auto& key = static_cast<const QKeyEvent&>(*event);
    if (OnKey(ToKeyCode(key))) return true;
    const bool plain = (key.modifiers() & ~(Qt::ShiftModifier | Qt::KeypadModifier)) == 0;
    if (!plain || !IsLetterOrDigit(key.text())) return false;
    OnText(key.text());
    return true;
}

}  // namespace shell
