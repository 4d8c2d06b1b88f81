#include "news/item/NewsText.h"

#include <QRegularExpression>
#include <QStringList>

#include <algorithm>

#include "platform/Gbk.h"

namespace news {
namespace {

/// Digits up to the first "/" as GBK text; empty when they are no whole bytes.
QString HiddenText(const QString& address, qsizetype from) {
    const qsizetype end = address.indexOf(u'/', from);
    if (end < 0) return {};
    const QString digits = address.mid(from, end - from);
    static const QRegularExpression bytes(QStringLiteral("^([0-9A-Fa-f]{2})+$"));
    return bytes.match(digits).hasMatch() ? platform::FromGbk(QByteArray::fromHex(digits.toLatin1()))
                                          : QString();
}

/// Codes and commands are written as hosts, and hosts of more than 63 letters are no addresses for Qt. In the
/// page they get a scheme of their own.
const QString OwnScheme = QStringLiteral("item:"), Web = QStringLiteral("http://");

QString WithOwnLinks(QString tag) {
    static const QRegularExpression link(QStringLiteral("http://(?=(code|cmd)[0-9A-Fa-f]*/)"));
    return tag.replace(link, OwnScheme);
}

}  // namespace

QString NewsHtml(const QString& text, const QColor& ink, const QColor& ground) {
    QString body;
    body.reserve(text.size() * 2);
    static const QRegularExpression tag(QStringLiteral("<[/!]?[A-Za-z][^<>]*>"));  // else the text's own "<"
    for (qsizetype at = 0; at < text.size(); ++at) {
        const QChar character = text[at];
        if (character == u'<') {
            const QString whole = tag.match(text, at, QRegularExpression::NormalMatch,
                                            QRegularExpression::AnchorAtOffsetMatchOption)
                                      .captured();
            body += whole.isEmpty() ? QStringLiteral("&lt;") : WithOwnLinks(whole);
            at += std::max<qsizetype>(whole.size() - 1, 0);
        } else if (character == u'\n') {
            body += QStringLiteral("<br>");
        } else if (character == u' ') {
            body += QStringLiteral("&nbsp;");
        } else if (character != u'\r') {
            body += character;
        }
    }
    return QStringLiteral(
               "<html><head><style type=\"text/css\">body{font-size:15px;color:%1} "
               "a{color:%2}</style></head>"
               "<body bgcolor=\"%3\">%4</body></html>")
        .arg(ink.name().toUpper(),
             ground.lightness() < 128 ? QStringLiteral("#6AB0FF") : QStringLiteral("#1A5FB4"),
             ground.name().toUpper(), body);
}

TNewsLink ReadNewsLink(const QString& written) {
    const QString address = written.startsWith(OwnScheme) ? Web + written.sliced(OwnScheme.size()) : written;
    const QString code = Web + QStringLiteral("code"), command = Web + QStringLiteral("cmd");
    if (address.startsWith(code)) {
        const QStringList parts = HiddenText(address, code.size()).split(u',');
        bool isNumber = false;
        const quint16 market = parts[0].toUShort(&isNumber);
        if (!isNumber || parts.size() < 2) return {};
        return datacenter::TQuoteCode{market, parts[1]};
    }
    if (address.startsWith(command)) {
        const QStringList parts = HiddenText(address, command.size()).split(u';');
        if (parts[0].isEmpty()) return {};
        return TCommandLink{parts[0], parts.value(1) + u';' + parts.value(2)};
    }
    const QUrl url(address);
    if (url.scheme() != QStringLiteral("http") && url.scheme() != QStringLiteral("https")) return {};
    if (address.contains(QStringLiteral(".pdf"))) return TDocumentLink{url};
    return TPageLink{url};
}

}  // namespace news
