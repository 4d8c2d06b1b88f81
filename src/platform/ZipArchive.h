#pragma once

#include <QString>
#include <QStringList>

namespace platform {

struct TUnpacked {
    QStringList Files;  // below the folder, with "/", as the archive holds them
    QString Error;      // one sentence; empty when everything stands
};

/// Unpacks a ZIP archive into the folder, which nobody else uses. An archive with an entry that would leave
/// the folder, or with a link, is refused whole; after any failure the folder may hold a part.
TUnpacked UnpackZip(const QString& archive, const QString& folder);

}  // namespace platform
