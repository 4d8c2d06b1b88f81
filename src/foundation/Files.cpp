#include "foundation/Files.h"

#include <QCoreApplication>
#include <QFile>
#include <QFileInfo>

#include "foundation/Dialogs.h"
#include "foundation/Log.h"
#include "platform/Paths.h"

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

void KeepDamagedFile(const QString& file, const QString& reason) {
    const QString path = platform::ResolvePath(file);
    QString kept = path + QStringLiteral(".bak");
    for (int i = 1; QFileInfo::exists(kept); ++i)
        kept = path + QStringLiteral(".%1.bak").arg(i);
    const bool renamed = QFile::rename(path, kept);
    const QString text = QStringLiteral("%1 %2").arg(
        reason, renamed ? QStringLiteral("原文件保留为 %1").arg(kept) : QStringLiteral("原文件无法改名"));
    WriteLog(text);

    static QStringList untold;
    if (!qApp) return;
    untold += text;
    if (untold.size() > 1) return;
    // One message for all damaged files that are found while the program starts, shown when its pages exist.
    QMetaObject::invokeMethod(
        qApp, [] { GetDialogs().Tell(std::exchange(untold, {}).join(u'\n')); }, Qt::QueuedConnection);
}

}  // namespace foundation
