#pragma once

#include <QList>
#include <QString>

#include "datacenter/CodeHandler.h"

namespace news {

/// Where the information pages of one kind of codes are (config_f10server.xml).
struct TF10Server {
    QString Url;
    QString FileExt;
};
/// Empty for a kind without one. `damage` gets the text of a file that can't be read.
TF10Server GetF10Server(datacenter::EServerKind kind, QString* damage = nullptr);

struct TF10Topic {
    QString Name, Key;
};
/// Lines of a name, "=" and a key, as servers list their topics; at most twenty.
QList<TF10Topic> ReadTopics(const QString& lines);

QString F10PageAddress(const TF10Server& server, const QString& topic, const QString& code);

}  // namespace news
