#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <QTcpSocket>
#include <QTimer>

#include "datacenter/Frames.h"

namespace datacenter {

/// Where a quote server is and how to log in to it.
struct TQuoteServerAddress {
    QString Host;
    quint16 Port = 0;
    QByteArray Login;  // payload of the first frame
};

/// One connection to a quote server: opens it, logs in, cuts frames and notices when the server has fallen
/// silent.
class TFrameSocket : public QObject {
    Q_OBJECT
public:
    TFrameSocket(quint8 channel, int silenceLimit, QObject* parent);

    /// Opened or Lost follows.
    void Open(const TQuoteServerAddress& address);
    void Close();
    /// Logged in.
    bool IsOpen() const { return state_ == EState::Open; }
    bool IsClosed() const { return state_ == EState::Closed; }
    void Send(EFrameKind kind, const QByteArray& body = {}, quint32 marker = 0);
    /// Whether silence means that the server is gone; on after Open.
    void ExpectBytes(bool on);

Q_SIGNALS:
    void Connected();
    /// Logged in; with the time of the server's answer.
    void Opened(quint32 serverTime);
    /// Every frame but the answer to the login.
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
