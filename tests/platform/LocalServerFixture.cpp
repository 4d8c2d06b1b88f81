#include "platform/LocalServer.h"

#include <memory>

namespace platform_test {

namespace {

constexpr int Patience = 10000;

class TSocketServer : public QTcpServer {
protected:
    void incomingConnection(qintptr handle) override {
        auto* socket = new QSslSocket(this);
        socket->setSocketDescriptor(handle);
        addPendingConnection(socket);
    }
};

}  // namespace

TLocalServer::TLocalServer(THandler handler, int connections, std::optional<TCertificate> certificate) {
    std::promise<quint16> port;
    auto listening = port.get_future();
    thread_ = std::thread([port = std::move(port), handler = std::move(handler), connections,
                           certificate = std::move(certificate)]() mutable {
        TSocketServer server;
        server.listen(QHostAddress::LocalHost);
        port.set_value(server.serverPort());
        // `waitForNewConnection` may accept several clients at once, so pending ones come first.
        const auto isCalled = [&server] {
            return server.hasPendingConnections() || server.waitForNewConnection(Patience);
        };
        for (int i = 0; i < connections && isCalled(); ++i) {
            const std::unique_ptr<QSslSocket> socket(
                static_cast<QSslSocket*>(server.nextPendingConnection()));
            if (certificate) {
                socket->setLocalCertificate(QSslCertificate(certificate->CertPem));
                socket->setPrivateKey(QSslKey(certificate->KeyPem, QSsl::Ec));
                socket->startServerEncryption();
                if (!socket->waitForEncrypted(Patience)) continue;
            }
            handler(*socket);
            socket->disconnectFromHost();
            if (socket->state() != QAbstractSocket::UnconnectedState) socket->waitForDisconnected(Patience);
        }
    });
    Port = listening.get();
}

TLocalServer::~TLocalServer() {
    thread_.join();
}

QByteArray ReadBytes(QSslSocket& socket, qsizetype count) {
    while (socket.bytesAvailable() < count && socket.waitForReadyRead(Patience)) {
    }
    return socket.read(count);
}

QByteArray ReadTextLine(QSslSocket& socket) {
    while (!socket.canReadLine() && socket.waitForReadyRead(Patience)) {
    }
    return socket.readLine();
}

void Answer(QSslSocket& socket, const QByteArray& bytes) {
    socket.write(bytes);
    while (socket.bytesToWrite() + socket.encryptedBytesToWrite() > 0 &&
           socket.waitForBytesWritten(Patience)) {
    }
}

void WaitForEnd(QSslSocket& socket) {
    while (socket.waitForReadyRead(Patience))
        socket.readAll();
}

}  // namespace platform_test
