#include "news/list/NewsAnswers.h"

#include <QDateTime>
#include <QStringList>

#include <algorithm>

#include "foundation/Times.h"
#include "platform/Gbk.h"
#include "platform/XmlFile.h"

namespace news {
namespace {

QStringList Lines(QString text) {
    return text.replace(QStringLiteral("\r\n"), QStringLiteral("\n")).replace(u'\r', u'\n').split(u'\n');
}

std::optional<TNewsRow> ReadQueryLine(const QString& line) {
    const QStringList fields = line.split(QStringLiteral("@@"));
    if (fields.size() != 5 || fields[3].size() > 8 || fields[4].size() > 6) return {};
    // Leading zeros may be missing.
    const QDateTime time =
        QDateTime::fromString(fields[3].rightJustified(8, u'0') + fields[4].rightJustified(6, u'0'),
                              QStringLiteral("yyyyMMddHHmmss"));
    if (!time.isValid()) return {};
    return TNewsRow{fields[0], time.toString(QStringLiteral("yyyy-MM-dd HH:mm")), fields[1]};
}

}  // namespace

std::optional<TNewsTitles> ReadTitleLines(const QString& answer) {
    const QStringList lines = answer.split(QStringLiteral("\r\n"));
    bool isNumber = false;
    TNewsTitles titles{lines.first().trimmed().toInt(&isNumber), {}};
    if (!isNumber) return {};
    for (qsizetype at = 1; at + 1 < lines.size(); ++at) {
        const QStringList fields = lines[at].split(u'@');
        if (fields.size() >= 5)
            titles.Rows.push_back({fields[0], fields[3] + QStringLiteral("  ") + fields[4], fields[1]});
    }
    return titles;
}

std::optional<TNewsTitles> ReadQueryAnswer(const QString& answer) {
    if (answer.trimmed() == QStringLiteral("-1")) return {};
    TNewsTitles titles;
    const QString separator = QStringLiteral("@@");
    const qsizetype end = answer.indexOf(separator);
    if (end < 0) return titles;
    titles.Total = std::max(answer.first(end).trimmed().toInt(), 0);
    if (titles.Total == 0) return titles;
    for (const QString& line : Lines(answer.mid(end + separator.size())))
        if (const auto row = ReadQueryLine(line)) titles.Rows.push_back(*row);
    return titles;
}

std::optional<TNewsTitles> ReadServiceReply(const QByteArray& reply, const QString& serviceAddress) {
    const platform::TXmlLoadResult xml = platform::ParseXml(reply);
    if (xml.State != platform::EXmlLoad::Loaded) return {};
    const QDomElement root = xml.Document.documentElement();
    const auto text = [](const QDomElement& item, const char* name) {
        return platform::FromGbk(
            QByteArray::fromBase64(item.attribute(QString::fromLatin1(name)).toLatin1()));
    };
    TNewsTitles titles;
    titles.Total =
        platform::XmlInt(root.firstChildElement(QStringLiteral("AddInfo")), QStringLiteral("RecCount"));
    for (QDomElement item = root.firstChildElement(QStringLiteral("Data")).firstChildElement();
         !item.isNull(); item = item.nextSiblingElement())
        titles.Rows.push_back(
            {text(item, "newsTitle"), text(item, "newsTime"),
             serviceAddress + QStringLiteral("&action=get_data&id=") + text(item, "newsId")});
    std::reverse(titles.Rows.begin(), titles.Rows.end());
    return titles;
}

TNewsTitles ReadNewsItems(const std::vector<datacenter::TNewsItem>& items, int olderItems) {
    TNewsTitles titles{int(items.size()) + olderItems, {}};
    for (auto item = items.rbegin(); item != items.rend(); ++item)
        titles.Rows.push_back(
            {item->Title, foundation::FromSec1900(item->Time).toString(QStringLiteral("yyyy-MM-dd HH:mm")),
             item->Key});
    return titles;
}

}  // namespace news
