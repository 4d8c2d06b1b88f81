#pragma once

class QEvent;
class QObject;
class QWidget;

namespace dialogs {

/// Lets the window leave a minimised or hidden state, rise above the others and have the keyboard. For what
/// the user has just asked for, here or in another program.
void BringToFront(QWidget& window);

/// To be called by each window before it closes. The keyboard, if it has it, goes to the one that opened it:
/// no window manager chooses another. A window in which orders are entered leaves it to the one of them that
/// was used last, unless the user has typed in the opener since.
void PassKeyboardOn(const QWidget& closing);

/// To be called by the application object before each event. It learns which window was used last, and lets
/// one for orders rise when a closing window has passed the keyboard on to it.
void FollowUse(QObject& receiver, const QEvent& event);

}  // namespace dialogs
