#pragma once

#include <QWidget>

#include <functional>

#include "tradeprog/core/Settings.h"

class QHBoxLayout;

namespace tradeprog {

/// The user's switches, each in force at once.
class TOptionsPage : public QWidget {
    Q_OBJECT
public:
    explicit TOptionsPage(TClientSettings& settings);

    /// Beside the others.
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
