#pragma once

class QWidget;

namespace dialogs {

/// Size and position of a window. It opens where it was moved to, otherwise over its owner. When it opens for
/// the first time, it is made no larger than the screen. Later it keeps the size that the user has chosen,
/// which may span several screens. If a screen shrinks or is removed, the window moves back into view.
class TFormPlace {
public:
    explicit TFormPlace(QWidget& form);

    /// To be called before the window opens. If the window is too high for the screen, `contents` scrolls.
    void Fit(QWidget& contents);
    /// To be called when the window has got its position. Window managers can't choose another one then.
    void Hold();
    /// To be called when the window isn't maximised any more, and gets its former place back.
    void Return();

private:
    /// Moves the window back into view if a part of it is on no screen. If it is hidden or maximised, this is
    /// done when it opens or returns.
    void KeepInView();

    QWidget& form_;
    bool wasOpen_ = false;
    bool isLate_ = false;  // `KeepInView` is still to be done
};

/// Moves a window to the left edge of the screen. For windows that open while the user works in another
/// program: order windows are in the middle, where a click on a price would hit the new window instead, and
/// buttons and notes are at the right.
void MoveAside(QWidget& window);

}  // namespace dialogs
