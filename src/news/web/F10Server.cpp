#include "news/web/F10Server.h"

#include <QRegularExpression>
#include <QUrl>

#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace news {
namespace {

constexpr int MostTopics = 20;

QString ElementOf(datacenter::EServerKind kind) {
    switch (kind) {
        case datacenter::EServerKind::Futures:
            return QStringLiteral("ServerType_futures");
        case datacenter::EServerKind::Stock:
            return QStringLiteral("ServerType_stock");
        case datacenter::EServerKind::Spot:
            return QStringLiteral("ServerType_user_xh");
        default:
            return {};
    }
}

}  // namespace

TF10Server GetF10Server(datacenter::EServerKind kind, QString* damage) {
    const QString path = platform::AppPath(QStringLiteral("config_f10server.xml"));
    const platform::TXmlLoadResult file = platform::LoadXmlFile(path);
    if (damage && file.State == platform::EXmlLoad::Damaged) *damage = file.Error;
    const QString name = ElementOf(kind);
    if (name.isEmpty()) return {};
    const QDomElement server = file.Document.documentElement().firstChildElement(name);
    return {server.attribute(QStringLiteral("URL")), server.attribute(QStringLiteral("FileExt"))};
}

QList<TF10Topic> ReadTopics(const QString& lines) {
    static const QRegularExpression lineEnd(QStringLiteral("[\\r\\n]+"));
    QList<TF10Topic> topics;
    for (const QString& line : lines.split(lineEnd, Qt::SkipEmptyParts)) {
        const qsizetype equals = line.indexOf(u'=');
        if (equals > 0 && topics.size() < MostTopics)
            topics.append({line.first(equals).trimmed(), line.mid(equals + 1).trimmed()});
    }
    return topics;
}

QString F10PageAddress(const TF10Server& server, const QString& topic, const QString& code) {
    if (server.Url.isEmpty() || code.isEmpty()) return {};
    const auto part = [](const QString& text) { return QString::fromLatin1(QUrl::toPercentEncoding(text)); };
    return server.Url + u'/' + part(topic) + u'/' + part(code) + server.FileExt;
}

}  // namespace news
