#pragma once

#include <QtGlobal>

namespace platform {

// What window managers of X11 have to be told sooner, or in other words, than Qt does. A window is named by
// its QWidget::winId. On other window systems Qt's own way is right: these do nothing and return false.

/// The keyboard goes from a window that is about to close to another one of this program. When it is closed,
/// the window manager chooses, and what is typed meanwhile lands there.
bool PassKeyboard(quintptr closing, quintptr next);

/// A window that is on the screen comes to the front and has the keyboard. Qt asks with the time of this
/// program's latest event, and is refused when the user was at another program since.
bool TakeKeyboard(quintptr window);

/// Qt has a maximised window maximised anew, by which some window managers show it again.
bool Minimise(quintptr window);

}  // namespace platform
