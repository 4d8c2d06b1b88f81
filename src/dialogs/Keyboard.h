#pragma once

class QEvent;
class QObject;
class QWidget;

namespace dialogs {

/// Shows the window, also if it is hidden or minimised, raises it and gives it the keyboard focus. Only for
/// what the user has just asked for, in this or another program.
void BringToFront(QWidget& window);

/// To be called by each window before it closes. Passes the keyboard focus to the window that opened it, so
/// that the choice isn't left to the window manager. An order window passes it to the order window that was
/// used last, unless the user has typed in the opener since.
void PassKeyboardOn(const QWidget& closing);

/// To be called by the application object before each event. Remembers which window was used last, and raises
/// an order window that gets the keyboard focus from a closing one.
void FollowUse(QObject& receiver, const QEvent& event);

}  // namespace dialogs
