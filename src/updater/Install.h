#pragma once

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

/// Puts the archive's files and the version text in place, all or none; the archive is kept as
/// update.old.zip. False with a sentence, and then the installed version is as it was.
bool InstallArchive(const TUpdateFiles& files, const TVersionText& version, QString* error);

}  // namespace updater
