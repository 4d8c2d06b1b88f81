#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include <vector>

namespace datacenter {

/// A server from the login answer.
struct TServerEntry {
    int Type = 0;  // 0 futures, 1 stock, 2 spot, 3 options, 11 news, 12 news details
    QString Name;
    QString Host;
    quint16 Port = 0;
};

struct TLoginAnswer {
    bool Accepted = false;
    QString Message;  // for the user, if not accepted
    QString User;
    QString Ticket;      // proves the login to the quote servers
    QStringList Rights;  // names of the granted ones
    std::vector<TServerEntry> Servers;
};

QByteArray EncodeLoginRequest(const QString& user, const QString& password);

/// Reads the server's message. If the login is accepted, the answer is saved in LoginServerInfo.xml without
/// its ticket. Servers that DebugIP.ini lists get their address from there.
TLoginAnswer ReadLoginAnswer(const QByteArray& message);

}  // namespace datacenter
