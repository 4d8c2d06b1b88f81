#include "news/item/NewsText.h"

#include "news/item/ItemTree.h"
#include "platform/Gbk.h"

namespace news {
namespace {

constexpr qsizetype MostBytes = 512 * 1024;

}  // namespace

QString ReadItem(const QByteArray& answer) {
    if (answer.size() <= MostBytes) return platform::FromGbk(answer);
    return platform::FromGbk(answer.first(MostBytes)) + QStringLiteral("\r\n") + RestIsMissing;
}

QString NewsHtml(const QString& text, const QColor& ink, const QColor& ground) {
    return QStringLiteral(
               "<html><head><style type=\"text/css\">body{font-size:15px;color:%1;white-space:pre-wrap} "
               "a{color:%2}</style></head>"
               "<body bgcolor=\"%3\">%4</body></html>")
        .arg(ink.name().toUpper(),
             ground.lightness() < 128 ? QStringLiteral("#6AB0FF") : QStringLiteral("#1A5FB4"),
             ground.name().toUpper(), ToHtml(ReadItemTree(text, ground)));
}

}  // namespace news
