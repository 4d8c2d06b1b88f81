#include "foundation/Files.h"

#include "platform/Paths.h"

#include <QFile>

namespace foundation {

bool GetFileTimeAndSize(const QString& path, QDateTime* time, qint64* size) {
    QFile file(platform::ResolvePath(path));
    if (!file.open(QIODevice::ReadOnly)) return false;
    if (time) *time = file.fileTime(QFileDevice::FileModificationTime);
    if (size) *size = file.size();
    return true;
}

QString SafeFileName(const QString& text) {
    static const QString forbidden = QStringLiteral("/\\:*?\"<>|%");
    QString name;
    for (qsizetype at = 0; at < text.size(); ++at) {
        const QChar character = text[at];
        const bool isLostDot =
            character == u'.' && (at == 0 || at == text.size() - 1 || text[at - 1] == u'.');
        if (isLostDot || character < u' ' || forbidden.contains(character))
            name += QStringLiteral("%%1").arg(character.unicode(), 2, 16, QLatin1Char('0')).toUpper();
        else
            name += character;
    }
    return name.isEmpty() ? QStringLiteral("%00") : name;
}

QString GetPageCssPath(const QString& style, const QString& file) {
    return platform::AppPath(QStringLiteral("NewPages_Css/%1/%2").arg(style, file));
}

}  // namespace foundation
