#include "quotetable/dialogs/FileFilter.h"

#include <QRegularExpression>

namespace quotetable {

QString FileFilter(EPriceText text) {
    static const QRegularExpression endings(QStringLiteral("\\s*[（(]([^（）()]*)[）)]\\s*$"));
    const QStringList parts = PriceText(text).split(u'|');
    QStringList filters;
    for (qsizetype i = 0; i + 1 < parts.size(); i += 2) {
        QStringList patterns =
            parts[i + 1] == u"*.*" ? QStringList(QStringLiteral("*")) : parts[i + 1].split(u';');
        // The file dialog adds the first extension to a name without one. The extension in the caption has to
        // be first.
        const qsizetype named = patterns.indexOf(u'*' + endings.match(parts[i]).captured(1));
        if (named > 0) patterns.move(named, 0);
        filters += QStringLiteral("%1 (%2)").arg(QString(parts[i]).remove(endings), patterns.join(u' '));
    }
    return filters.join(QStringLiteral(";;"));
}

}  // namespace quotetable
