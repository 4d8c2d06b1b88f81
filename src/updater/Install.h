#pragma once

#include "platform/FileSwap.h"
#include "updater/UpdaterConfig.h"
#include "updater/VersionText.h"

namespace updater {

/// The files of an update in the program folder.
struct TUpdateFiles {
    QString Folder;

    QString Latest() const { return Folder + QStringLiteral("latest.txt"); }
    QString Archive() const { return Folder + QStringLiteral("update.zip"); }
    void DropArchive() const;
};

/// The version text of the last install.
TVersionText LoadInstalledVersion(const TUpdateFiles& files);

/// Whether the downloaded archive is the one that the version text describes, and signed where the settings
/// name a publisher.
bool IsArchiveGood(const TUpdateFiles& files, const TVersionText& version, const TUpdaterConfig& config);

/// The archive's files and the version text beside the installed ones, which are not touched yet.
class TUnpackedUpdate {
public:
    /// Blocks. GetError is empty when all of it can be installed, as far as that shows before.
    TUnpackedUpdate(const TUpdateFiles& files, const TVersionText& version);
    const QString& GetError() const { return error_; }

    /// Puts everything in place, all or none, while no terminal runs; the archive is kept as update.old.zip.
    /// The answer is empty, or a sentence, and then the installed version is as it was.
    QString Install();

private:
    TUpdateFiles files_;
    platform::TFileSwap swap_;
    QStringList unpacked_;
    QString error_;
};

}  // namespace updater
