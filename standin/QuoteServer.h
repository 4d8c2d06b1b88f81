#pragma once

#include <QTcpServer>

#include <optional>
#include <vector>

#include "datacenter/Frames.h"
#include "standin/MarketBook.h"

namespace standin {

/// What the login server hands out and the quote servers want to see again.
QString TicketOf(const QString& user);

/// One quote server: answers requests and pushes changes of the subscribed codes. Frames that a terminal must
/// not send, such as a request on the push connection, end the connection with a note.
class TQuoteServer : public QObject {
    Q_OBJECT
public:
    /// Both are read when an answer is made; `now` is UTC.
    TQuoteServer(datacenter::EServerKind kind, const TMarketBook& book, const TSec1900& now, QObject* parent);
    ~TQuoteServer() override;

    bool Listen(quint16 port) { return listener_.listen(QHostAddress::LocalHost, port); }
    void Close();
    quint16 Port() const { return listener_.serverPort(); }
    QString Error() const { return listener_.errorString(); }
    void DropConnections();
    void SetDelay(int milliseconds) { delay_ = milliseconds; }

    /// Sends what changed in the subscribed codes since `before`; a new trading day resets them.
    void PushChanges(TSec1900 before);
    /// Resets one code for everybody.
    void PushReset(quint16 localIndex);
    /// Resets every subscribed code.
    void PushResets();
    void PushFilesChanged();

Q_SIGNALS:
    void Noted(const QString& line);

private:
    struct TConnection;

    void Accept();
    void Read(TConnection& connection);
    void Handle(TConnection& connection, const datacenter::TFrame& frame);
    /// The payload of the answer behind its kind; std::nullopt for a request that makes no sense.
    std::optional<QByteArray> Answer(TConnection& connection, quint8 kind, datacenter::TByteReader request);
    void Refuse(TConnection& connection, const QString& reason);
    void Send(TConnection& connection, quint8 kind, const QByteArray& payload, bool close = false);
    void SendReset(TConnection& connection, quint16 localIndex);
    QByteArray PackQuotes(const std::vector<quint16>& localIndexes) const;

    datacenter::EServerKind kind_;
    const TMarketBook& book_;
    const TSec1900& now_;
    int delay_ = 0;
    QTcpServer listener_;
    std::vector<TConnection*> connections_;  // children of this object
};

}  // namespace standin
