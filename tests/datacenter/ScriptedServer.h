#pragma once

#include <QTcpServer>
#include <QTcpSocket>

#include <memory>
#include <optional>

#include "datacenter/Frames.h"

namespace datacenter {

/// A minimal quote server with the given code table and quotes. Tests override the answers that they need.
class TScriptedServer : public QTcpServer {
public:
    TScriptedServer(const QByteArray& table, const QByteArray& quotes) : table_(table), quotes_(quotes) {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [this] {
            QTcpSocket* socket = nextPendingConnection();
            auto reader = std::make_shared<TFrameReader>();
            connect(socket, &QTcpSocket::readyRead, socket, [this, socket, reader] {
                reader->Append(socket->readAll());
                while (const std::optional<TFrame> frame = reader->Next())
                    Answer(*socket, *frame);
            });
        });
    }

protected:
    virtual void Answer(QTcpSocket& socket, const TFrame& question) {
        socket.write(EncodeFrame({question.Channel, 1000, AnswerTo(question)}));
    }
    QByteArray AnswerTo(const TFrame& question) const {
        const auto kind = static_cast<quint8>(question.Payload[0]);
        TByteWriter answer;
        answer.U8(kind + KindAnswer);
        if (kind == KindLogin) answer.U8(0).ShortText({});
        if (kind == KindFile) {
            const char file = question.Payload[1];
            answer.U8(static_cast<quint8>(file)).U32(5).Bytes(PackBlock(file == 0 ? table_ : Markets()));
        }
        if (kind == KindAllQuotes || kind == KindSubscribe) answer.Bytes(PackBlock(quotes_));
        return answer.Result();
    }

private:
    static QByteArray Markets() {
        return "<Markets><Market Id='1' Use='TRUE' Sessions='540-690,810-900'/></Markets>";
    }

    const QByteArray table_, quotes_;
};

}  // namespace datacenter
