#pragma once

#include <QByteArrayView>
#include <QFileDevice>

namespace platform {

/// Writes all bytes. False on failure; see the file's `errorString`. On a full disk, the first `write` takes
/// a part, and only the next one fails with the reason.
inline bool WriteAll(QFileDevice& file, QByteArrayView bytes) {
    while (!bytes.isEmpty()) {
        const qint64 written = file.write(bytes.data(), bytes.size());
        if (written <= 0) return false;
        bytes = bytes.sliced(written);
    }
    return file.flush();
}

}  // namespace platform
