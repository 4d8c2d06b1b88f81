#include "standin/QuoteServer.h"

#include <QCryptographicHash>
#include <QTcpSocket>
#include <QTimer>

#include <utility>

#include "standin/Answers.h"
#include "standin/QuoteChanges.h"
#include "standin/SlowLine.h"

namespace standin {

using datacenter::TByteReader;
using datacenter::TByteWriter;
using datacenter::TFrame;
using datacenter::THisRequest;
using datacenter::TQuoteRecord;

namespace {

bool BelongsTo(quint8 channel, quint8 kind) {
    const bool pushes = kind == datacenter::KindHeartbeat || kind == datacenter::KindSubscribe;
    return channel == (pushes ? datacenter::PushChannel : datacenter::ReplyChannel);
}

THisRequest ReadRequest(TByteReader& reader) {
    const QByteArrayView bytes = reader.Bytes(THisRequest::WireSize);
    return reader.Ok() ? THisRequest::Read(bytes.data()) : THisRequest();
}

}  // namespace

QString TicketOf(const QString& user) {
    const QByteArray text = "stand-in exchange, " + user.toUtf8();
    return QString::fromLatin1(QCryptographicHash::hash(text, QCryptographicHash::Md5).toHex());
}

struct TQuoteServer::TConnection : QObject {
    using QObject::QObject;

    QTcpSocket* Socket = nullptr;
    datacenter::TFrameReader Reader;
    quint8 Channel = 0;
    bool LoggedIn = false;
    std::vector<quint16> Subscribed;
};

TQuoteServer::TQuoteServer(datacenter::EServerKind kind, const TMarketBook& book, const TSec1900& now,
                           QObject* parent)
    : QObject(parent), kind_(kind), book_(book), now_(now) {
    connect(&listener_, &QTcpServer::newConnection, this, &TQuoteServer::Accept);
}

TQuoteServer::~TQuoteServer() {
    Close();
}

void TQuoteServer::Close() {
    listener_.close();
    DropConnections();
}

void TQuoteServer::DropConnections() {
    for (TConnection* connection : std::exchange(connections_, {})) {
        connection->Socket->disconnect(this);
        connection->Socket->abort();
        connection->deleteLater();
    }
}

void TQuoteServer::Accept() {
    while (QTcpSocket* socket = listener_.nextPendingConnection()) {
        auto* connection = new TConnection(this);
        connection->Socket = socket;
        socket->setParent(connection);
        socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
        connect(socket, &QTcpSocket::readyRead, this, [this, connection] { Read(*connection); });
        connect(socket, &QTcpSocket::disconnected, this, [this, connection] {
            std::erase(connections_, connection);
            connection->deleteLater();  // not `delete`: this may be called from one of its own functions
        });
        connections_.push_back(connection);
    }
}

void TQuoteServer::Read(TConnection& connection) {
    connection.Reader.Append(connection.Socket->readAll());
    while (const auto frame = connection.Reader.Next()) {
        if (delay_ == 0)
            Handle(connection, *frame);
        else
            QTimer::singleShot(delay_, Qt::PreciseTimer, &connection,
                               [this, &connection, frame = *frame] { Handle(connection, frame); });
    }
    if (connection.Reader.IsBroken() && connection.Socket->isOpen())
        Refuse(connection, QStringLiteral("broken frame"));
}

void TQuoteServer::Handle(TConnection& connection, const TFrame& frame) {
    if (connection.Socket->state() != QAbstractSocket::ConnectedState) return;
    const auto kind = static_cast<quint8>(frame.Payload[0]);
    const bool login = kind == datacenter::KindLogin;
    if (login == connection.LoggedIn)
        return Refuse(connection, QStringLiteral("login is not the first frame"));
    if (!login && (frame.Channel != connection.Channel || !BelongsTo(frame.Channel, kind)))
        return Refuse(connection, QStringLiteral("kind %1 on channel %2").arg(kind).arg(frame.Channel));

    connection.Channel = frame.Channel;
    const auto answer = Answer(connection, kind, TByteReader(QByteArrayView(frame.Payload).sliced(1)));
    if (!answer) return Refuse(connection, QStringLiteral("kind %1 with a wrong body").arg(kind));
    Send(connection, kind + datacenter::KindAnswer, *answer, !connection.LoggedIn);
}

std::optional<QByteArray> TQuoteServer::Answer(TConnection& connection, quint8 kind, TByteReader request) {
    TByteWriter answer;
    const QByteArray body = TByteReader(request).Rest().toByteArray();
    const auto& codes = book_.Codes(kind_);
    switch (kind) {
        case datacenter::KindHeartbeat:
            break;
        case datacenter::KindLogin: {
            const QString user = request.ShortText(), ticket = request.ShortText();
            const auto type = request.U8();
            connection.LoggedIn = request.Ok() && ticket == TicketOf(user) && type == quint8(kind_);
            answer.U8(connection.LoggedIn ? 0 : 1);
            answer.ShortText(connection.LoggedIn ? QString() : QStringLiteral("登录已失效，请重新登录"));
            break;
        }
        case datacenter::KindNews: {
            const qint32 category = request.I32();
            const auto news = AnswerNews(category, ReadRequest(request), now_ + 8 * 3600);
            answer.Bytes(body).I32(news.Position).Bytes(datacenter::PackBlock(news.Records));
            break;
        }
        case datacenter::KindFile: {
            const quint8 file = request.U8();
            const quint32 held = request.U32();
            if (file > datacenter::MarketListFile) return std::nullopt;
            answer.U8(file).U32(book_.Stamp());
            if (held != book_.Stamp())
                answer.Bytes(datacenter::PackBlock(
                    file == datacenter::CodeTableFile ? book_.CodeTableFile(kind_) : book_.MarketListFile()));
            break;
        }
        case datacenter::KindAllQuotes: {
            std::vector<quint16> all;
            for (const TMarketFormula& code : codes)
                all.push_back(code.Instrument().Record.LocalIndex);
            answer.Bytes(PackQuotes(all));
            break;
        }
        case datacenter::KindSubscribe: {
            std::vector<quint16> wanted(request.U16());
            for (quint16& index : wanted)
                index = request.U16();
            std::erase_if(wanted, [&](quint16 index) { return index >= codes.size(); });
            answer.Bytes(PackQuotes(wanted));
            connection.Subscribed = std::move(wanted);
            break;
        }
        case datacenter::KindHistory: {
            const auto period = datacenter::EPeriodKind(request.U8());
            const quint16 index = request.U16();
            const THisRequest range = ReadRequest(request);
            const qint32 start = request.I32();
            TAnswer history;
            if (index < codes.size())
                history = AnswerHistory(codes[index], period, range, start, codes[index].ToMarketTime(now_));
            answer.Bytes(body).I32(history.Position).Bytes(datacenter::PackBlock(history.Records));
            break;
        }
        default:
            return std::nullopt;
    }
    if (!request.Ok() || request.Left() > 0) return std::nullopt;
    return answer.Result();
}

QByteArray TQuoteServer::PackQuotes(const std::vector<quint16>& localIndexes) const {
    std::vector<TQuoteRecord> quotes;
    for (const quint16 index : localIndexes) {
        const TMarketFormula& code = book_.Codes(kind_)[index];
        quotes.push_back(code.Quote(code.ToMarketTime(now_)));
    }
    return datacenter::PackBlock(datacenter::WriteRecords(std::span<const TQuoteRecord>(quotes)));
}

void TQuoteServer::Refuse(TConnection& connection, const QString& reason) {
    Q_EMIT Noted(QStringLiteral("Connection to port %1 closed: %2").arg(Port()).arg(reason));
    connection.Socket->abort();
}

void TQuoteServer::Send(TConnection& connection, quint8 kind, const QByteArray& payload, bool close) {
    SendOverLine(connection.Socket,
                 datacenter::EncodeFrame({connection.Channel, now_, static_cast<char>(kind) + payload}),
                 close);
}

void TQuoteServer::SendReset(TConnection& connection, quint16 localIndex) {
    Send(connection, datacenter::KindCodeReset, TByteWriter().U16(localIndex).Result());
    Send(connection, datacenter::KindSubscribe + datacenter::KindAnswer, PackQuotes({localIndex}));
}

void TQuoteServer::PushChanges(TSec1900 before) {
    for (TConnection* connection : connections_) {
        TByteWriter groups;
        for (const quint16 index : connection->Subscribed) {
            const TMarketFormula& code = book_.Codes(kind_)[index];
            const TSec1900 earlier = code.ToMarketTime(before), now = code.ToMarketTime(now_);
            if (code.TradingDay(earlier) != code.TradingDay(now)) {
                SendReset(*connection, index);
                continue;
            }
            const TQuoteRecord quote = code.Quote(now);
            const auto changes = ChangedFields(code.Quote(earlier), quote);
            if (changes.empty()) continue;
            groups.U16(index).U32(quote.Time).U8(static_cast<quint8>(changes.size()));
            for (const auto& [field, value] : changes)
                groups.U8(field).I32(value);
        }
        if (!groups.Result().isEmpty()) Send(*connection, datacenter::KindPush, groups.Result());
    }
}

void TQuoteServer::PushReset(quint16 localIndex) {
    for (TConnection* connection : connections_)
        if (connection->LoggedIn && connection->Channel == datacenter::PushChannel)
            SendReset(*connection, localIndex);
}

void TQuoteServer::PushResets() {
    for (TConnection* connection : connections_)
        for (const quint16 index : connection->Subscribed)
            SendReset(*connection, index);
}

void TQuoteServer::PushFilesChanged() {
    for (TConnection* connection : connections_) {
        // Removes codes that no longer exist from the subscriptions.
        std::erase_if(connection->Subscribed,
                      [this](quint16 index) { return index >= book_.Codes(kind_).size(); });
        if (connection->LoggedIn && connection->Channel == datacenter::PushChannel)
            Send(*connection, datacenter::KindFilesChanged, {});
    }
}

}  // namespace standin
