#pragma once

class QAbstractButton;

namespace controls {

/// For a button that orders, cancels or pays: one press, one click. Enter of both kinds presses it too; a
/// held key doesn't press again, and neither does the second half of a double click.
void PressOnce(QAbstractButton& button);

}  // namespace controls
