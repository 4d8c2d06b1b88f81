#pragma once

class QWidget;

namespace dialogs {

/// Where a window opens and how large: where it was put, else over its owner, and no larger than the screen.
/// What has no room there is scrolled. Once it was open its size is the user's, who may stretch it over
/// several screens. It comes along when they shrink or go.
class TFormPlace {
public:
    explicit TFormPlace(QWidget& form);

    /// Before the window opens.
    void Fit(QWidget& contents);
    /// When it is placed: no window manager chooses another place.
    void Hold();

private:
    void KeepInView();

    QWidget& form_;
    bool wasOpen_ = false;
};

/// For a window of a program beside the one that the user works in: not over order windows, which stand in
/// the middle and where a click meant for a price would hit it, nor over tabs, buttons and notes at the
/// right.
void MoveAside(QWidget& window);

}  // namespace dialogs
