#include "platform/LineClient.h"

#include <QDeadlineTimer>
#include <QtEndian>

namespace platform {

namespace {

using EReceive = TTcpConnection::EReceive;

ELineState StateOf(EReceive received) {
    switch (received) {
        case EReceive::Data:
            return ELineState::Ok;
        case EReceive::Nothing:
            return ELineState::TimedOut;
        case EReceive::Closed:
            return ELineState::Closed;
        case EReceive::Failed:
            return ELineState::Failed;
        case EReceive::Cancelled:
            return ELineState::Cancelled;
    }
    return ELineState::Failed;
}

ELineState ReadLine(TTcpConnection& connection, const TLineRequest& request, TLineAnswer& answer) {
    const QDeadlineTimer deadline(request.ReadTimeout);
    QByteArray& line = answer.Bytes;
    for (qsizetype searched = 0;;) {
        const qsizetype end = line.indexOf('\n', searched);
        searched = line.size();
        if ((end < 0 ? searched : end) > request.MaxSize) return ELineState::TooLong;
        if (end >= 0) {
            line.truncate(end > 0 && line.at(end - 1) == '\r' ? end - 1 : end);
            return ELineState::Ok;
        }
        const EReceive received = connection.Receive(
            line, request.LimitsSilence ? request.ReadTimeout : int(deadline.remainingTime()));
        if (received != EReceive::Data) return StateOf(received);
    }
}

ELineState ReadBody(TTcpConnection& connection, const TLineRequest& request, TLineAnswer& answer) {
    QByteArray& body = answer.Bytes;
    while (!answer.Length || body.size() < *answer.Length) {
        const EReceive received = connection.Receive(body, request.ReadTimeout);
        if (received != EReceive::Data) return StateOf(received);
        if (!answer.Length) {
            if (body.size() < qsizetype(sizeof(qint32))) continue;
            answer.Length = qFromBigEndian<qint32>(body.constData());
            body.remove(0, sizeof(qint32));
            if (*answer.Length < 1) return ELineState::NoContent;
            if (*answer.Length > request.MaxSize) return ELineState::TooLong;
            if (request.OnProgress) request.OnProgress(0, *answer.Length);
        }
        if (body.size() > *answer.Length) body.truncate(*answer.Length);
        if (request.OnProgress && !body.isEmpty()) request.OnProgress(body.size(), *answer.Length);
    }
    return ELineState::Ok;
}

}  // namespace

TLineAnswer SendLineRequest(const TLineRequest& request, const TCancelFlag* cancel) {
    TLineAnswer answer;
    TTcpConnection connection(cancel);
    const auto tell = [](const std::function<void()>& step) {
        if (step) step();
    };
    if (!connection.Connect(request.Server)) {
        answer.State = ELineState::ConnectFailed;
    } else if (tell(request.OnConnected); !connection.Send(request.Bytes)) {
        answer.State = ELineState::SendFailed;
    } else {
        tell(request.OnSent);
        answer.State = request.Form == EAnswerForm::Line ? ReadLine(connection, request, answer)
                                                         : ReadBody(connection, request, answer);
    }
    if (answer.State == ELineState::TooLong) {
        answer.Error = QStringLiteral("数据量过大");
    } else if (answer.State == ELineState::NoContent) {
        answer.Error = QStringLiteral("服务器没有返回数据");
    } else if (answer.State != ELineState::Ok) {
        answer.Error = connection.GetError();
        if (connection.IsCancelled()) answer.State = ELineState::Cancelled;
    }
    return answer;
}

}  // namespace platform
