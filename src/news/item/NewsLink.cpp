#include "news/item/NewsLink.h"

#include <QRegularExpression>
#include <QStringList>

#include "platform/Gbk.h"

namespace news {
namespace {

const QString OwnScheme = QStringLiteral("item:"), Web = QStringLiteral("http://");
const QString Code = Web + QStringLiteral("code"), Command = Web + QStringLiteral("cmd");

/// Decodes the hexadecimal digits up to the next "/" as GBK text. Empty if they aren't whole bytes.
QString HiddenText(const QString& address, qsizetype from) {
    const qsizetype end = address.indexOf(u'/', from);
    if (end < 0) return {};
    const QString digits = address.mid(from, end - from);
    static const QRegularExpression bytes(QStringLiteral("^([0-9A-Fa-f]{2})+$"));
    return bytes.match(digits).hasMatch() ? platform::FromGbk(QByteArray::fromHex(digits.toLatin1()))
                                          : QString();
}

}  // namespace

TNewsLink ReadNewsLink(const QString& written) {
    const QString address = written.startsWith(OwnScheme) ? Web + written.sliced(OwnScheme.size()) : written;
    if (address.startsWith(Code)) {
        const QStringList parts = HiddenText(address, Code.size()).split(u',');
        bool isNumber = false;
        const quint16 market = parts[0].toUShort(&isNumber);
        if (!isNumber || parts.size() < 2) return {};
        return datacenter::TQuoteCode{market, parts[1]};
    }
    if (address.startsWith(Command)) {
        const QStringList parts = HiddenText(address, Command.size()).split(u';');
        if (parts[0].isEmpty()) return {};
        return TCommandLink{parts[0], parts.value(1) + u';' + parts.value(2)};
    }
    const QUrl url(address);
    if (url.scheme() != QStringLiteral("http") && url.scheme() != QStringLiteral("https")) return {};
    if (address.contains(QStringLiteral(".pdf"))) return TDocumentLink{url};
    return TPageLink{url};
}

QString LinkInPage(const QString& address) {
    const bool isOwn = address.startsWith(Code) || address.startsWith(Command);
    return isOwn ? OwnScheme + address.sliced(Web.size()) : address;
}

}  // namespace news
