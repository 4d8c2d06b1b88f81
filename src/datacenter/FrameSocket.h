#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <QTcpSocket>
#include <QTimer>

#include "datacenter/Frames.h"

namespace datacenter {

/// Address of a quote server, and the login data for it.
struct TQuoteServerAddress {
    QString Host;
    quint16 Port = 0;
    QByteArray Login;  // payload of the first frame
};

/// One connection to a quote server: connects, logs in, splits the data into frames, and notices if the
/// server stops sending.
class TFrameSocket : public QObject {
    Q_OBJECT
public:
    TFrameSocket(quint8 channel, int silenceLimit, QObject* parent);

    /// Connects and logs in. `Opened` or `Lost` follows.
    void Open(const TQuoteServerAddress& address);
    void Close();
    /// Whether the login has succeeded.
    bool IsOpen() const { return state_ == EState::Open; }
    bool IsClosed() const { return state_ == EState::Closed; }
    void Send(EFrameKind kind, const QByteArray& body = {}, quint32 marker = 0);
    /// Whether the connection counts as lost if nothing arrives for a while. Switched on by `Open`.
    void ExpectBytes(bool on);

Q_SIGNALS:
    void Connected();
    /// The login has succeeded. `serverTime` is the time of the server's answer.
    void Opened(quint32 serverTime);
    /// Emitted for every frame except the answer to the login.
    void FrameArrived(const datacenter::TFrame& frame);
    void Lost(const QString& reason);

private:
    enum class EState { Closed, Connecting, LoggingIn, Open };

    void ReadBytes();
    void HandleFrames();
    void HandleLogin(const TFrame& frame);
    void CheckSilence();
    void Fail(const QString& reason);

    const quint8 channel_;
    const int silenceLimit_;
    QTcpSocket socket_;
    TFrameReader reader_;
    QByteArray login_;
    EState state_ = EState::Closed;
    bool handlingQueued_ = false;
    QTimer silence_;
    QElapsedTimer lastBytes_;
};

}  // namespace datacenter
