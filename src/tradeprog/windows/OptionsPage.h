#pragma once

#include <QWidget>

#include "tradeprog/core/Settings.h"

class QHBoxLayout;

namespace tradeprog {

/// The page with the user's options. Each change takes effect at once.
class TOptionsPage : public QWidget {
    Q_OBJECT
public:
    explicit TOptionsPage(TClientSettings& settings);

    /// Adds a group to the right of the others.
    void AddGroup(QWidget* group);

Q_SIGNALS:
    void Changed();

private:
    QHBoxLayout* groups_;
};

}  // namespace tradeprog
