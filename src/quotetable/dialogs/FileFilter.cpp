#include "quotetable/dialogs/FileFilter.h"

#include <QRegularExpression>

namespace quotetable {

QString FileFilter(EPriceText text) {
    static const QRegularExpression endings(QStringLiteral("\\s*[（(][^（）()]*[）)]\\s*$"));
    const QStringList parts = PriceText(text).split(u'|');
    QStringList filters;
    for (qsizetype i = 0; i + 1 < parts.size(); i += 2) {
        const QString patterns =
            parts[i + 1] == u"*.*" ? QStringLiteral("*") : QString(parts[i + 1]).replace(u';', u' ');
        filters += QStringLiteral("%1 (%2)").arg(QString(parts[i]).remove(endings), patterns);
    }
    return filters.join(QStringLiteral(";;"));
}

}  // namespace quotetable
