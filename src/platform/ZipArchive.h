#pragma once

#include <QString>
#include <QStringList>

namespace platform {

struct TUnpacked {
    QStringList Files;  // paths below the folder, with "/", in the order of the archive
    QString Error;      // a sentence for the user; empty if all files were unpacked
};

/// Unpacks a ZIP archive into a folder that nobody else uses. An archive is refused if an entry is a link or
/// would be written outside the folder. After any other failure the folder may hold some of the files.
TUnpacked UnpackZip(const QString& archive, const QString& folder);

}  // namespace platform
