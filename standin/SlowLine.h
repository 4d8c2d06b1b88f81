#pragma once

#include <QByteArray>

class QTcpSocket;

namespace standin {

/// Simulates a slow connection for all servers of this program. `text` is "least,most,stall" in seconds, or
/// "off"; returns false if it is neither.
///
/// Everything that a server sends is delayed by a random time between `least` and `most`, so answers on
/// different connections overtake each other. Every two minutes nothing arrives for `stall` seconds.
bool SetSlowLine(const QByteArray& text);

/// Sends over the simulated line; all servers here use this function. The bytes of one socket keep their
/// order. With `close`, the connection is closed after them.
void SendOverLine(QTcpSocket* socket, const QByteArray& bytes, bool close = false);

}  // namespace standin
