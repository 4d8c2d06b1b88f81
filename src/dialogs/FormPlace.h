#pragma once

class QWidget;

namespace dialogs {

/// Where a window opens and how large: where it was put, else over its owner, and no larger than the screen.
/// What has no room there is scrolled. Once it was open its size is the user's, who may stretch it over
/// several screens.
class TFormPlace {
public:
    explicit TFormPlace(QWidget& form) : form_(form) {}

    /// Before the window opens.
    void Fit(QWidget& contents);
    /// When it is placed: no window manager chooses another place.
    void Hold();

private:
    QWidget& form_;
    bool wasOpen_ = false;
};

}  // namespace dialogs
