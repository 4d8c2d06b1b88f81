#pragma once

#include "platform/Background.h"

#include <QByteArrayList>
#include <QObject>

namespace platform {

/// Cuts what has arrived into messages.
///
/// Called on the channel's thread after each arrival and every 100 ms while an unfinished rest waits;
/// `silence` is the time in milliseconds since the last byte. Takes complete messages off the front of
/// `received` and appends them to `messages`. False: the other side broke the rules, connect anew.
using TPushSplitter = std::function<bool(QByteArray& received, int silence, QByteArrayList& messages)>;

struct TPushOptions {
    TServerAddress Server;
    TPushSplitter Split;
    int RetryWait = 5000;  // milliseconds from the end of a connection to the next try
    /// A connection that has brought nothing for so long is given up; -1: never.
    int SilenceLimit = -1;
    /// The text last sent goes out again when so long nothing was sent; -1: never.
    int KeepAliveInterval = -1;
    /// Sent as keep-alive while no text is set.
    QByteArray IdleText;
};

/// One long-lived connection on which a server sends messages, made anew whenever it ends. Lives in the
/// user-interface thread and calls back there, in the order of arrival; a thread of its own does the waiting.
class TPushChannel : public QObject {
    Q_OBJECT
public:
    explicit TPushChannel(TPushOptions options, QObject* parent = nullptr);
    ~TPushChannel() override;

    /// Connects, and goes on until Stop. Nothing happens when it is running.
    void Start();
    /// At once; what had arrived and was not yet handed over is dropped.
    void Stop();
    /// Keeps the present connection until it ends by itself, and makes no other.
    void StopAfterConnection();

    /// Sent as it stands after each connect, at once when it changes, and as keep-alive.
    void SetText(const QByteArray& text);

    /// While Received is told: when the message came in, see ClockNow. It may have waited since then for the
    /// user-interface thread.
    qint64 GetArrivalTime() const { return arrivalTime_; }

Q_SIGNALS:
    void Received(const QByteArray& message);
    void Connected();
    /// A try that failed, or the end of a connection; `wasConnected` tells them apart. `error` is a short
    /// sentence, empty when the connection was given up for its silence.
    void Disconnected(bool wasConnected, const QString& error);

private:
    struct TRun;
    class TWorker;

    TPushOptions options_;
    QByteArray text_;
    std::shared_ptr<TRun> run_;  // of the present Start; late calls of an earlier one find another here
    TBackgroundTask task_;
    bool connected_ = false;
    qint64 arrivalTime_ = 0;
};

}  // namespace platform
