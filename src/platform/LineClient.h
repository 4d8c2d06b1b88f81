#pragma once

#include "platform/TcpConnection.h"

#include <functional>

namespace platform {

enum class EAnswerForm {
    Line,            // bytes up to the first line feed
    LengthPrefixed,  // 4 bytes of big-endian signed length, then so many bytes
};

struct TLineRequest {
    TServerAddress Server;
    QByteArray Bytes;  // sent unchanged, so with the line end that the server expects
    EAnswerForm Form = EAnswerForm::Line;
    /// Milliseconds for a whole line, or for each wait within a length-prefixed answer; -1: no limit.
    int ReadTimeout = 10000;
    /// Makes `ReadTimeout` limit each wait for a line, too: a long line may take its time on a slow
    /// connection.
    bool LimitsSilence = false;
    qint64 MaxSize = 1048576;
    /// Called on the requesting thread. `OnProgress` is for length-prefixed answers, and is first called with
    /// 0.
    std::function<void()> OnConnected, OnSent;
    std::function<void(qint64 received, qint64 total)> OnProgress;
};

enum class ELineState {
    Ok,
    ConnectFailed,
    SendFailed,
    TimedOut,
    Closed,
    Failed,
    TooLong,
    NoContent,
    Cancelled
};

struct TLineAnswer {
    ELineState State = ELineState::Ok;
    /// The line without its end, or the body; after a failure, the part that had arrived.
    QByteArray Bytes;
    /// The length that the server announced, once it was read. Below 1 the state is NoContent, above MaxSize
    /// TooLong.
    std::optional<qint32> Length;
    QString Error;  // a short text for the user

    bool IsOk() const { return State == ELineState::Ok; }
};

/// Sends one request and receives one answer on a connection of their own. Blocks the calling thread; any
/// number of threads may send requests at once.
TLineAnswer SendLineRequest(const TLineRequest& request, const TCancelFlag* cancel = nullptr);

}  // namespace platform
