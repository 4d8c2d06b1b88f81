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

QString GetPageCssPath(const QString& style, const QString& file) {
    return platform::AppPath(QStringLiteral("NewPages_Css/%1/%2").arg(style, file));
}

}  // namespace foundation
