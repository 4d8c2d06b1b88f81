#pragma once

#include <QByteArrayView>
#include <QFileDevice>

namespace platform {

/// False with the reason in `errorString`. A full disk takes a part first, and names its reason only at the
/// next try.
inline bool WriteAll(QFileDevice& file, QByteArrayView bytes) {
    while (!bytes.isEmpty()) {
        const qint64 written = file.write(bytes.data(), bytes.size());
        if (written <= 0) return false;
        bytes = bytes.sliced(written);
    }
    return file.flush();
}

}  // namespace platform
