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

/// A server on this computer in a thread of its own. Serves the given number of connections one after the
/// other, each with the handler, and then stops; it also stops when nobody calls for ten seconds.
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

/// Waits for so many bytes; fewer when the other side closes.
QByteArray ReadBytes(QSslSocket& socket, qsizetype count);
/// Waits for a line, with its end.
QByteArray ReadTextLine(QSslSocket& socket);
/// Sends everything before it returns.
void Answer(QSslSocket& socket, const QByteArray& bytes);
/// Blocks until the client has gone.
void WaitForEnd(QSslSocket& socket);

}  // namespace platform_test
