#pragma once

#include <QTcpServer>

#include <optional>
#include <vector>

#include "datacenter/Frames.h"
#include "standin/MarketBook.h"

namespace standin {

/// The ticket that the login server issues for a user. The quote servers check it.
QString TicketOf(const QString& user);

/// One quote server. It answers requests and pushes changes of the subscribed codes. If a terminal sends
/// something that breaks the protocol, such as a request on the push connection, the server reports that and
/// closes the connection.
class TQuoteServer : public QObject {
    Q_OBJECT
public:
    /// Keeps references to both. `now` is UTC.
    TQuoteServer(datacenter::EServerKind kind, const TMarketBook& book, const TSec1900& now, QObject* parent);
    ~TQuoteServer() override;

    bool Listen(quint16 port) { return listener_.listen(QHostAddress::LocalHost, port); }
    void Close();
    quint16 Port() const { return listener_.serverPort(); }
    QString Error() const { return listener_.errorString(); }
    void DropConnections();
    void SetDelay(int milliseconds) { delay_ = milliseconds; }

    /// Sends the changes of the subscribed codes since `before`. A new trading day resets the codes.
    void PushChanges(TSec1900 before);
    /// Sends a reset of this code to every terminal.
    void PushReset(quint16 localIndex);
    /// Sends every terminal a reset of each code that it has subscribed to.
    void PushResets();
    void PushFilesChanged();

Q_SIGNALS:
    void Noted(const QString& line);

private:
    struct TConnection;

    void Accept();
    void Read(TConnection& connection);
    void Handle(TConnection& connection, const datacenter::TFrame& frame);
    /// The payload of the answer; std::nullopt if the request is invalid.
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
