#pragma once

#include <QWidget>

#include <functional>

#include "tradeprog/core/Settings.h"

namespace tradeprog {

/// The user's switches, each in force at once.
class TOptionsPage : public QWidget {
    Q_OBJECT
public:
    explicit TOptionsPage(TClientSettings& settings);

Q_SIGNALS:
    void Changed();

protected:
    void showEvent(QShowEvent* event) override;

private:
    QList<std::function<void()>> shown_;
};

}  // namespace tradeprog
