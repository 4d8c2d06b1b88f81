#pragma once

#include "dialogs/FormVSkin.h"

class QLineEdit;

namespace tradeprog {

/// Digits to click, in a new order each time, for passwords that must not be typed.
class TSoftKeyBoardForm : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    /// Types into `edit`, also into one that the user can't type in.
    explicit TSoftKeyBoardForm(QLineEdit& edit);
};

/// Shows the keyboard at a point of the screen until the user confirms or presses Esc.
void ShowSoftKeyboard(const QPoint& point, QLineEdit& edit);

}  // namespace tradeprog
