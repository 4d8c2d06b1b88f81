#pragma once

#include <QObject>

#include <memory>

class QLocalServer;

namespace platform {

/// Lets one copy of a program run per user: the holder listens on a local socket of that name. The socket
/// goes with its process, however that ends.
class TInstanceLock : public QObject {
    Q_OBJECT

public:
    explicit TInstanceLock(const QString& name = QStringLiteral("Quillon"), QObject* parent = nullptr);
    ~TInstanceLock() override;

    /// False while another process holds the lock; tries again until the time is over.
    bool Take(int waitMilliseconds = 0);
    void Release();

    /// True while any process holds the lock.
    static bool IsHeld(const QString& name = QStringLiteral("Quillon"));
    /// Asks the holder to bring its window to the front; false when there is none.
    static bool AskToFront(const QString& name = QStringLiteral("Quillon"));

Q_SIGNALS:
    /// A second start asked for the window of this one.
    void FrontAsked();

private:
    bool TryTake();
    void HandleConnections();

    QString name_;
    std::unique_ptr<QLocalServer> server_;
};

}  // namespace platform
