#include "platform/Overwrite.h"

#include <QFile>

#ifdef Q_OS_UNIX
#include <unistd.h>
#endif

#include "platform/Paths.h"

namespace platform {

bool OverwriteInFile(const QString& path, qint64 place, const QByteArray& before, const QByteArray& after) {
    QFile file(ResolvePath(path));
    if (before.size() != after.size() ||
        !file.open(QIODevice::ReadWrite | QIODevice::ExistingOnly | QIODevice::Unbuffered) ||
        !file.seek(place) || file.read(before.size()) != before || !file.seek(place) ||
        file.write(after) != after.size())
        return false;
#ifdef Q_OS_UNIX
    return fsync(file.handle()) == 0;
#else
    return true;
#endif
}

}  // namespace platform
