#pragma once

#include "platform/EndSignals.h"

namespace dialogs {

/// The end that the system asks for (platform/EndSignals.h), for programs with windows. Nobody may be there
/// to answer: open boxes and menus close as if they were cancelled, and later questions go to the log. The
/// end is announced when no event loop but the program's own runs, because whoever opened a box has still to
/// do something with its answer.
///
/// So the program's first window is shown and not run with exec().
class TSystemEnd : public QObject {
    Q_OBJECT
public:
    explicit TSystemEnd(QObject* parent = nullptr);

Q_SIGNALS:
    void EndWanted();

private:
    void TryToEnd();

    platform::TEndSignals signals_;
    bool isAnnounced_ = false;
};

}  // namespace dialogs
