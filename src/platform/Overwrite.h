#pragma once

#include <QByteArray>
#include <QString>

namespace platform {

/// Changes bytes within a file, for when the disk has no room for a new one. The change is on the disk when
/// this returns. False, without a change, if the lengths differ or the file doesn't hold `before` at that
/// place.
bool OverwriteInFile(const QString& path, qint64 place, const QByteArray& before, const QByteArray& after);

}  // namespace platform
