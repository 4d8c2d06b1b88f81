#pragma once

#include "platform/Background.h"

#include <QByteArrayList>
#include <QObject>

namespace platform {

/// Splits the received data into messages.
///
/// Called on the channel's thread whenever data arrives, and every 100 ms while there is an incomplete
/// message; `silence` is the time since the last byte, in milliseconds. Moves complete messages from the
/// front of `received` to `messages`. Returns false if the data is invalid: the channel then connects again.
using TPushSplitter = std::function<bool(QByteArray& received, int silence, QByteArrayList& messages)>;

struct TPushOptions {
    TServerAddress Server;
    TPushSplitter Split;
    int RetryWait = 5000;  // milliseconds from the end of a connection to the next try
    /// Closes a connection on which nothing has arrived for so many milliseconds; -1: never.
    int SilenceLimit = -1;
    /// Sends the latest text again when nothing was sent for so many milliseconds; -1: never.
    int KeepAliveInterval = -1;
    /// Sent instead while no text is set.
    QByteArray IdleText;
};

/// A lasting connection on which a server sends messages; when it ends, it is made again. The object lives on
/// the user-interface thread and emits its signals there, in the order of arrival. It waits on a thread of
/// its own.
class TPushChannel : public QObject {
    Q_OBJECT
public:
    explicit TPushChannel(TPushOptions options, QObject* parent = nullptr);
    ~TPushChannel() override;

    /// Connects, again and again until `Stop`. If the channel is running, only cancels `StopAfterConnection`.
    void Start();
    /// Disconnects at once. Messages that have arrived but were not yet reported are dropped.
    void Stop();
    /// Makes no other connection when the present one ends.
    void StopAfterConnection();

    /// Sets the text to send: after each connect, when it has changed, and as keep-alive.
    void SetText(const QByteArray& text);

    /// When the message arrived that `Received` is just reporting, by `ClockNow`. It may have waited since
    /// then, as the user-interface thread was busy.
    qint64 GetArrivalTime() const { return arrivalTime_; }

Q_SIGNALS:
    void Received(const QByteArray& message);
    void Connected();
    /// A connection has ended, or, without `wasConnected`, could not be made. `error` is a short text for the
    /// user, empty if the connection was closed because nothing arrived.
    void Disconnected(bool wasConnected, const QString& error);

private:
    struct TRun;
    class TWorker;

    TPushOptions options_;
    QByteArray text_;
    std::shared_ptr<TRun> run_;  // of the latest `Start`, so that late calls of an earlier one are ignored
    TBackgroundTask task_;
    bool connected_ = false;
    qint64 arrivalTime_ = 0;
};

}  // namespace platform
