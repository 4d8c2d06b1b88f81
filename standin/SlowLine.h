#pragma once

#include <QByteArray>

class QTcpSocket;

namespace standin {

/// Takes "least,most,stall" in seconds, or "off"; false when it is neither. From then on whatever a server of
/// this program sends arrives late: after a time of its own between `least` and `most`, so that answers on
/// different connections overtake each other. Every two minutes nothing at all arrives for `stall` seconds.
bool SetSlowLine(const QByteArray& text);

/// All servers here send by this. Bytes of one socket keep their order; `close` ends it behind them.
void SendOverLine(QTcpSocket* socket, const QByteArray& bytes, bool close = false);

}  // namespace standin
