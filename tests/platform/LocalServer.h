#pragma once

#include <QSslKey>
#include <QSslSocket>
#include <QTcpServer>

#include <functional>
#include <future>
#include <thread>

#include "standin/Certificate.h"

namespace platform_test {

using standin::MakeCertificate;
using standin::TCertificate;

/// A server on this computer, in a thread of its own. It serves this number of connections one after the
/// other with the handler, and then stops. It also stops after ten seconds without a connection.
class TLocalServer {
public:
    using THandler = std::function<void(QSslSocket&)>;

    explicit TLocalServer(THandler handler, int connections = 1,
                          std::optional<TCertificate> certificate = {});
    ~TLocalServer();

    quint16 Port = 0;

private:
    std::thread thread_;
};

/// Waits for `count` bytes. Returns fewer if the client closes the connection.
QByteArray ReadBytes(QSslSocket& socket, qsizetype count);
/// Waits for a line and returns it with its line end.
QByteArray ReadTextLine(QSslSocket& socket);
/// Sends the bytes, and returns when all are sent.
void Answer(QSslSocket& socket, const QByteArray& bytes);
/// Waits until the client closes the connection.
void WaitForEnd(QSslSocket& socket);

}  // namespace platform_test
