#pragma once

#include <QWidget>

#include <functional>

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

protected:
    void showEvent(QShowEvent* event) override;

private:
    QList<std::function<void()>> shown_;
    QHBoxLayout* groups_;
};

}  // namespace tradeprog
