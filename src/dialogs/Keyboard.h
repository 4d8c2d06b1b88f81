#pragma once

class QWidget;

namespace dialogs {

/// Lets the window leave a minimised or hidden state, rise above the others and have the keyboard. For what
/// the user has just asked for, here or in another program.
void BringToFront(QWidget& window);

/// To be called by each window before it closes. The keyboard, if it has it, goes to the one that opened it:
/// no window manager chooses another. A window in which orders are entered leaves it to the next such one.
void PassKeyboardOn(const QWidget& closing);

}  // namespace dialogs
