#include "platform/InstanceLock.h"

#include <QCryptographicHash>
#include <QDeadlineTimer>
#include <QFileInfo>
#include <QLocalServer>
#include <QLocalSocket>
#include <QLockFile>
#include <QStandardPaths>
#include <QThread>
#include <QTimer>

namespace platform {

namespace {

constexpr int ConnectTime = 1000;
constexpr int RetryTime = 100;

const QByteArray FrontMessage = QByteArrayLiteral("front\n");

/// The path of the socket, in a folder of this user, so that others can neither take the name nor connect.
QString UserPath(const QString& name) {
    return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + QLatin1Char('/') + name;
}

QString ServerName(const QString& name) {
#ifdef Q_OS_UNIX
    return UserPath(name);
#else
    return name;
#endif
}

bool Connect(QLocalSocket& socket, const QString& name) {
    socket.connectToServer(ServerName(name));
    return socket.waitForConnected(ConnectTime);
}

}  // namespace

TInstanceLock::TInstanceLock(const QString& name, QObject* parent) : QObject(parent), name_(name) {}

TInstanceLock::~TInstanceLock() = default;

QString TInstanceLock::NameOf(const QString& programFile) {
    const QFileInfo file(programFile);
    const QByteArray folder = file.canonicalPath().toUtf8();
    return file.fileName() + u'-' +
           QString::fromLatin1(QCryptographicHash::hash(folder, QCryptographicHash::Md5).toHex());
}

TInstanceLock::EResult TInstanceLock::Take(int waitMilliseconds) {
    const QDeadlineTimer deadline(waitMilliseconds);
    EResult result = TryTake();
    for (; result == EResult::HeldByAnother && !deadline.hasExpired(); result = TryTake())
        QThread::msleep(RetryTime);
    return result;
}

TInstanceLock::EResult TInstanceLock::TryTake() {
    if (server_) return EResult::Taken;
    // Keeps another start from taking the lock between the search for a holder and our `listen`.
    QLockFile guard(UserPath(name_) + QStringLiteral(".lock"));
    const bool guarded = guard.tryLock(ConnectTime);
    if ((!guarded && guard.error() == QLockFile::LockFailedError) || IsHeld(name_))
        return EResult::HeldByAnother;
    if (!guarded) return EResult::Impossible;

    QLocalServer::removeServer(ServerName(name_));  // left by a crash
    auto server = std::make_unique<QLocalServer>();
    server->setSocketOptions(QLocalServer::UserAccessOption);
    if (!server->listen(ServerName(name_))) return EResult::Impossible;
    connect(server.get(), &QLocalServer::newConnection, this, &TInstanceLock::HandleConnections);
    server_ = std::move(server);
    return EResult::Taken;
}

bool TInstanceLock::TakeOrWait() {
    if (TryTake() != EResult::HeldByAnother) return true;
    auto* const holder = new QLocalSocket(this);
    const auto tryAgain = [this, holder] {
        holder->deleteLater();
        QTimer::singleShot(RetryTime, this, [this] {
            if (TakeOrWait()) Q_EMIT Taken();
        });
    };
    if (Connect(*holder, name_))
        connect(holder, &QLocalSocket::disconnected, this, tryAgain);
    else
        tryAgain();
    return false;
}

void TInstanceLock::Release() {
    server_.reset();
}

bool TInstanceLock::IsHeld(const QString& name) {
    QLocalSocket socket;
    return Connect(socket, name);
}

bool TInstanceLock::AskToFront(const QString& name) {
    QLocalSocket socket;
    return Connect(socket, name) && socket.write(FrontMessage) == FrontMessage.size() &&
           socket.waitForBytesWritten(ConnectTime);
}

void TInstanceLock::HandleConnections() {
    while (QLocalSocket* socket = server_->nextPendingConnection()) {
        const auto read = [this, socket] {
            if (!socket->canReadLine()) return;
            const bool front = socket->readLine() == FrontMessage;
            socket->disconnectFromServer();
            if (front) Q_EMIT FrontAsked();
        };
        connect(socket, &QLocalSocket::readyRead, this, read);
        connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
        read();  // the message may already have arrived
    }
}

}  // namespace platform
