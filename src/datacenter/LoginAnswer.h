#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <vector>

namespace datacenter {

/// A server that the login named.
struct TServerEntry {
    int Type = 0;  // 0 futures, 1 stock, 2 spot, 3 options, 11 news, 12 news details
    QString Name;
    QString Host;
    quint16 Port = 0;
};

struct TLoginAnswer {
    bool Accepted = false;
    QString Message;  // what to tell the user when not accepted
    QString User;
    QString Ticket;      // proves the login to the quote servers
    QStringList Rights;  // names of those that are granted
    std::vector<TServerEntry> Servers;
};

QByteArray EncodeLoginRequest(const QString& user, const QString& password);

/// Reads the server's message. An accepted one is kept in LoginServerInfo.xml without its ticket, and the
/// entries of DebugIP.ini take the place of the servers that it named.
TLoginAnswer ReadLoginAnswer(const QByteArray& message);

}  // namespace datacenter
