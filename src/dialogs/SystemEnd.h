#pragma once

#include "platform/EndSignals.h"

namespace dialogs {

/// Ends a program with windows when the operating system asks for it, by a signal (platform/EndSignals.h) or
/// at the end of the desktop session if no dialog is open. As nobody may be there to answer, open boxes and
/// menus are cancelled, and later questions only go to the log. The program itself ends by
/// `QApplication::exit`, as `quit` sends the same event as the end of the session. `EndWanted` is emitted as
/// soon as only the program's main event loop is running, since the functions that have opened the boxes
/// still have to use the answers. So the program's first window must not be run with exec().
class TSystemEnd : public QObject {
    Q_OBJECT
public:
    explicit TSystemEnd(QObject* parent = nullptr);

Q_SIGNALS:
    void EndWanted();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void TryToEnd();

    platform::TEndSignals signals_;
    bool isAnnounced_ = false;
};

}  // namespace dialogs
