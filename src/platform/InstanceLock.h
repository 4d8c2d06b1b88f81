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

    /// For a lock of one program file: its copies in other folders have their own.
    static QString NameOf(const QString& programFile);

    enum class EResult {
        Taken,
        HeldByAnother,
        Impossible,  // no lock can be made here: nobody can tell whether another copy runs
    };
    /// While another process holds the lock, tries again until the time is over.
    EResult Take(int waitMilliseconds = 0);
    /// False while another process holds the lock: when that has ended, however it ends, this one takes it
    /// and `Taken` follows. True as well where no lock can be made.
    bool TakeOrWait();
    void Release();

    /// True while any process holds the lock.
    static bool IsHeld(const QString& name = QStringLiteral("Quillon"));
    /// Asks the holder to bring its window to the front; false when there is none.
    static bool AskToFront(const QString& name = QStringLiteral("Quillon"));

Q_SIGNALS:
    /// A second start asked for the window of this one.
    void FrontAsked();
    void Taken();

private:
    EResult TryTake();
    void HandleConnections();

    QString name_;
    std::unique_ptr<QLocalServer> server_;
};

}  // namespace platform
