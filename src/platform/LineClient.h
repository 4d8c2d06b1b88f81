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
    QByteArray Bytes;  // sent as they stand, so with the line end that the server wants
    EAnswerForm Form = EAnswerForm::Line;
    /// Milliseconds for the whole line, or for each wait within a length-prefixed answer; -1: no limit.
    int ReadTimeout = 10000;
    /// For a line, too, `ReadTimeout` limits each wait: a long one may come over a slow connection.
    bool LimitsSilence = false;
    qint64 MaxSize = 1048576;
    /// All on the requesting thread. The last as a length-prefixed answer comes in, first with 0.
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
    /// The line without its end, or the body; after a failure what had arrived of it.
    QByteArray Bytes;
    /// The announced length, once it was read. Below 1 the state is NoContent, above MaxSize TooLong.
    std::optional<qint32> Length;
    QString Error;  // one short sentence

    bool IsOk() const { return State == ELineState::Ok; }
};

/// One request and one answer on a connection of their own. Blocks the calling thread; any number of threads
/// may ask at once.
TLineAnswer SendLineRequest(const TLineRequest& request, const TCancelFlag* cancel = nullptr);

}  // namespace platform
