#pragma once

#include <QElapsedTimer>
#include <QTimer>

#include <functional>

namespace shell {

/// Calls `save` one second after the user's latest click, key or turn of the wheel, and after eleven seconds
/// if he doesn't pause, so that a crash or a power cut loses nothing.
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
    QElapsedTimer due_;  // since the first input that isn't saved yet
};

}  // namespace shell
