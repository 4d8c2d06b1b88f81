#include "datacenter/FrameSocket.h"

#include <QNetworkProxy>

namespace datacenter {

namespace {

QString ErrorText(const QTcpSocket& socket) {
    switch (socket.error()) {
        case QAbstractSocket::ConnectionRefusedError:
            return QStringLiteral("服务器拒绝了连接");
        case QAbstractSocket::RemoteHostClosedError:
            return QStringLiteral("服务器关闭了连接");
        case QAbstractSocket::HostNotFoundError:
            return QStringLiteral("找不到服务器");
        case QAbstractSocket::NetworkError:
            return QStringLiteral("网络中断");
        default:
            return socket.errorString();
    }
}

}  // namespace

TFrameSocket::TFrameSocket(quint8 channel, int silenceLimit, QObject* parent)
    : QObject(parent), channel_(channel), silenceLimit_(silenceLimit) {
    socket_.setProxy(QNetworkProxy::NoProxy);
    silence_.setSingleShot(true);
    connect(&silence_, &QTimer::timeout, this, &TFrameSocket::CheckSilence);
    connect(&socket_, &QTcpSocket::connected, this, [this] {
        socket_.setSocketOption(QAbstractSocket::LowDelayOption, 1);
        state_ = EState::LoggingIn;
        Send(KindLogin, login_);
        Q_EMIT Connected();
    });
    connect(&socket_, &QTcpSocket::readyRead, this, &TFrameSocket::ReadBytes);
    connect(&socket_, &QTcpSocket::errorOccurred, this, [this] {
        // Handles what arrived before the connection ended, such as the reason of a refused login.
        const QString reason = ErrorText(socket_);
        if (socket_.bytesAvailable() > 0) ReadBytes();
        HandleFrames();
        Fail(reason);
    });
}

void TFrameSocket::Open(const TQuoteServerAddress& address) {
    Close();
    login_ = address.Login;
    state_ = EState::Connecting;
    ExpectBytes(true);
    socket_.connectToHost(address.Host, address.Port);
}

void TFrameSocket::Close() {
    state_ = EState::Closed;
    silence_.stop();
    reader_.Reset();
    socket_.abort();
}

void TFrameSocket::Send(EFrameKind kind, const QByteArray& body, quint32 marker) {
    socket_.write(EncodeFrame({channel_, marker, static_cast<char>(kind) + body}));
}

void TFrameSocket::ExpectBytes(bool on) {
    lastBytes_.start();
    if (on)
        silence_.start(silenceLimit_);
    else
        silence_.stop();
}

void TFrameSocket::ReadBytes() {
    lastBytes_.start();
    reader_.Append(socket_.readAll());
    // Frames are handled outside this slot, because a page may open a modal dialog while it handles one. Qt
    // wouldn't emit `readyRead` again until that dialog is closed.
    if (handlingQueued_) return;
    handlingQueued_ = true;
    QMetaObject::invokeMethod(
        this,
        [this] {
            handlingQueued_ = false;
            HandleFrames();
        },
        Qt::QueuedConnection);
}

void TFrameSocket::HandleFrames() {
    while (const std::optional<TFrame> frame = reader_.Next()) {
        if (state_ == EState::Open)
            Q_EMIT FrameArrived(*frame);
        else if (state_ == EState::LoggingIn)
            HandleLogin(*frame);
    }
    if (reader_.IsBroken()) Fail(QStringLiteral("数据帧格式错误"));
}

void TFrameSocket::HandleLogin(const TFrame& frame) {
    TByteReader reader(frame.Payload);
    const quint8 kind = reader.U8();
    const quint8 result = reader.U8();
    const QString message = reader.ShortText();
    if (kind != KindLogin + KindAnswer || !reader.Ok()) return Fail(QStringLiteral("登录回答无法识别"));
    if (result != 0) return Fail(message.isEmpty() ? QStringLiteral("服务器拒绝登录") : message);
    state_ = EState::Open;
    Q_EMIT Opened(frame.Time);
}

void TFrameSocket::CheckSilence() {
    // The timer isn't restarted with every frame, so part of the time limit may be left.
    const qint64 left = silenceLimit_ - lastBytes_.elapsed();
    if (left > 0)
        silence_.start(static_cast<int>(left));
    else
        Fail(QStringLiteral("服务器没有响应"));
}

void TFrameSocket::Fail(const QString& reason) {
    if (state_ == EState::Closed) return;
    Close();
    Q_EMIT Lost(reason);
}

}  // namespace datacenter
