#include "dialogs/Keyboard.h"

#include <QApplication>
#include <QEvent>
#include <QPointer>
#include <QWindow>

#include "dialogs/Note.h"
#include "platform/WindowManager.h"

namespace dialogs {

namespace {

/// Qt learns only later that it has the keyboard. It may close before, right behind a message over it.
QPointer<const QWidget> next;

/// Property of windows: the number of its latest use.
constexpr char Use[] = "use";

int LatestUse(const QWidget* window) {
    return window ? window->property(Use).toInt() : 0;
}

bool HasKeyboard(const QWidget& window) {
    const QWidget* const active = QApplication::activeWindow();
    if (active) return active == &window;
    return next == &window && QGuiApplication::applicationState() == Qt::ApplicationActive;
}

bool IsOpen(const QWidget& window) {
    return window.isWindow() && window.isVisible() && !window.isMinimized();
}

QWidget* FindNext(const QWidget& closing) {
    QWidget* found = closing.parentWidget();
    while (found && !IsOpen(*found))
        found = found->parentWidget();
    if (!IsKeptClear(closing)) return found;
    for (QWidget* window : QApplication::topLevelWidgets())
        if (IsKeptClear(*window) && IsOpen(*window) && window != &closing &&
            LatestUse(window) > LatestUse(found))
            found = window;
    return found;
}

}  // namespace

void FollowUse(QObject& receiver, const QEvent& event) {
    static int uses = 0;
    if (!receiver.isWidgetType()) return;
    auto& widget = static_cast<QWidget&>(receiver);
    if (event.type() == QEvent::KeyPress) widget.window()->setProperty(Use, ++uses);
    // A click that makes another window active may be for the button that opens one for orders.
    if (event.type() != QEvent::WindowActivate || !widget.isWindow() || !IsKeptClear(widget)) return;
    widget.setProperty(Use, ++uses);
    if (next != &widget) return;  // the hand may only be passing
    next = nullptr;
    widget.raise();  // the keyboard alone doesn't uncover it on every desktop
}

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
