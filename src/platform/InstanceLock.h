#pragma once

#include <QObject>

#include <memory>

class QLocalServer;

namespace platform {

/// Lets each user run only one copy of a program: the holder of the lock listens on a local socket of that
/// name. The socket closes with its process, even if that crashes.
class TInstanceLock : public QObject {
    Q_OBJECT

public:
    explicit TInstanceLock(const QString& name = QStringLiteral("Quillon"), QObject* parent = nullptr);
    ~TInstanceLock() override;

    /// The name of a lock for one program file. Copies of it in other folders have locks of their own.
    static QString NameOf(const QString& programFile);

    enum class EResult {
        Taken,
        HeldByAnother,
        Impossible,  // no lock can be created, so nothing tells whether another copy runs
    };
    /// Takes the lock. While another process holds it, tries again until the time is over.
    EResult Take(int waitMilliseconds = 0);
    /// Takes the lock, and returns true also if none can be created. False if another process holds it: when
    /// that process has ended, this one takes the lock, and `Taken` is emitted.
    bool TakeOrWait();
    void Release();

    /// Whether any process holds the lock.
    static bool IsHeld(const QString& name = QStringLiteral("Quillon"));
    /// Asks the holder to bring its window to the front. False if there is none.
    static bool AskToFront(const QString& name = QStringLiteral("Quillon"));

Q_SIGNALS:
    /// Another start of the program has called `AskToFront`.
    void FrontAsked();
    void Taken();

private:
    EResult TryTake();
    void HandleConnections();

    QString name_;
    std::unique_ptr<QLocalServer> server_;
};

}  // namespace platform
