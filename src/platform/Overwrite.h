#pragma once

#include <QByteArray>
#include <QString>

namespace platform {

/// Changes bytes in the midst of a file, for when the disk has no room for a new one. On the disk when it
/// returns. False for lengths that differ and for a file that doesn't hold `before` there; it stays as it is.
bool OverwriteInFile(const QString& path, qint64 place, const QByteArray& before, const QByteArray& after);

}  // namespace platform
