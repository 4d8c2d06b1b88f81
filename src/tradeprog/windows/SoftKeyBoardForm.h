#pragma once

#include "dialogs/FormVSkin.h"

class QLineEdit;

namespace tradeprog {

/// A keyboard on the screen for passwords that must not be typed. Its digits are in a new order each time.
class TSoftKeyBoardForm : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    /// The digits go into `edit`, even if that is read-only.
    explicit TSoftKeyBoardForm(QLineEdit& edit);
};

/// Shows the keyboard at a point of the screen until the user confirms or presses Esc.
void ShowSoftKeyboard(const QPoint& point, QLineEdit& edit);

}  // namespace tradeprog
