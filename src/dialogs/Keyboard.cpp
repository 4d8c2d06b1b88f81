#include "dialogs/Keyboard.h"

#include <QApplication>
#include <QPointer>
#include <QWindow>

#include "dialogs/Note.h"
#include "platform/WindowManager.h"

namespace dialogs {

namespace {

/// Qt learns only later that it has the keyboard. It may close before, right behind a message over it.
QPointer<const QWidget> next;

bool HasKeyboard(const QWidget& window) {
    const QWidget* const active = QApplication::activeWindow();
    if (active) return active == &window;
    return next == &window && QGuiApplication::applicationState() == Qt::ApplicationActive;
}

bool IsOpen(const QWidget& window) {
    return window.isWindow() && window.isVisible() && !window.isMinimized();
}

QWidget* FindNext(const QWidget& closing) {
    QWidget* owner = closing.parentWidget();
    if (owner && IsKeptClear(closing))
        for (QWidget* beside : owner->findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
            if (beside != &closing && IsOpen(*beside) && IsKeptClear(*beside)) return beside;
    while (owner && !IsOpen(*owner))
        owner = owner->parentWidget();
    return owner;
}

}  // namespace

void BringToFront(QWidget& window) {
    if (window.isMinimized()) window.setWindowState(window.windowState() & ~Qt::WindowMinimized);
    window.show();
    window.raise();
    // Until the window system has shown it, Qt waits.
    const bool isThere = window.windowHandle()->isExposed();
    if (!isThere || !platform::TakeKeyboard(window.winId())) window.activateWindow();
}

void PassKeyboardOn(const QWidget& closing) {
    QWidget* const found = HasKeyboard(closing) ? FindNext(closing) : nullptr;
    if (!found) return;
    next = found;
    if (!platform::PassKeyboard(closing.winId(), found->winId())) found->activateWindow();
}

}  // namespace dialogs
