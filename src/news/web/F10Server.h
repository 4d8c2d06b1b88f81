#pragma once

#include <QList>
#include <QString>

#include "datacenter/CodeHandler.h"

namespace news {

/// The server with information pages for one kind of codes, from config_f10server.xml.
struct TF10Server {
    QString Url;
    QString FileExt;
};
/// Empty if this kind has no server. `damage` gets a message if the file can't be read.
TF10Server GetF10Server(datacenter::EServerKind kind, QString* damage = nullptr);

struct TF10Topic {
    QString Name, Key;
};
/// Reads a server's list of topics, with lines like "name=key". At most twenty are used.
QList<TF10Topic> ReadTopics(const QString& lines);

QString F10PageAddress(const TF10Server& server, const QString& topic, const QString& code);

}  // namespace news
