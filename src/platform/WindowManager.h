#pragma once

#include <QtGlobal>

namespace platform {

// Requests to X11 window managers, which Qt makes too late or in a form that doesn't always work. Windows are
// given by their `QWidget::winId`. On other window systems Qt is right: these do nothing and return false.

/// Moves the keyboard focus from a window that is about to close to another one of this program. Otherwise
/// the window manager chooses one after the close, and what the user types until then is lost.
bool PassKeyboard(quintptr closing, quintptr next);

/// Brings a visible window to the front and gives it the keyboard focus. Qt's own request carries the time of
/// this program's latest event, and is refused if the user has used another program since.
bool TakeKeyboard(quintptr window);

/// Minimises a window. Qt would also maximise a maximised one again, and some window managers then show it.
bool Minimise(quintptr window);

}  // namespace platform
