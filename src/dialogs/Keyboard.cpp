#include "dialogs/Keyboard.h"

#include <QApplication>
#include <QEvent>
#include <QPointer>
#include <QWindow>

#include "dialogs/Note.h"
#include "platform/WindowManager.h"

namespace dialogs {

namespace {

/// The window that was given the focus last. It may close before Qt reports it as active, for example right
/// after a message box in front of it.
QPointer<const QWidget> next;

/// Window property: a count that is higher the later the window was used.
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
    if (!IsKeptFreeOfNotes(closing)) return found;
    for (QWidget* window : QApplication::topLevelWidgets())
        if (IsKeptFreeOfNotes(*window) && IsOpen(*window) && window != &closing &&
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
    // Activating any other window isn't a use: the click may have been for a button that opens an order
    // window.
    if (event.type() != QEvent::WindowActivate || !widget.isWindow() || !IsKeptFreeOfNotes(widget)) return;
    widget.setProperty(Use, ++uses);
    if (next != &widget) return;  // if the focus follows the mouse, the mouse may only be passing
    next = nullptr;
    widget.raise();  // not every window manager raises a window with its focus
}

void BringToFront(QWidget& window) {
    if (window.isMinimized()) window.setWindowState(window.windowState() & ~Qt::WindowMinimized);
    window.show();
    window.raise();
    // The window system refuses the focus to a window that isn't on screen yet; Qt waits for that.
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
