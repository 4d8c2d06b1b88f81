#pragma once

#include <QElapsedTimer>
#include <QTimer>

#include <functional>

namespace shell {

/// Runs `save` soon after each act of the user, so that a crash or a power cut takes nothing along: when
/// mouse and keyboard have rested for a moment, and now and then while they don't.
class TAutoSave : public QObject {
    Q_OBJECT
public:
    TAutoSave(std::function<void()> save, QObject* parent);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void Save();

    std::function<void()> save_;
    QTimer timer_;
    QElapsedTimer due_;  // since the first act that is not saved yet
};

}  // namespace shell
