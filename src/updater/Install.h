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

/// Whether the downloaded archive is the one that the version text describes and, if the settings name a
/// publisher, is signed by him.
bool IsArchiveGood(const TUpdateFiles& files, const TVersionText& version, const TUpdaterConfig& config);

/// An update unpacked beside the installed files, which stay unchanged until `Install`.
class TUnpackedUpdate {
public:
    /// Blocks while it unpacks. `GetError` is empty if the update can be installed, as far as that can be
    /// checked in advance.
    TUnpackedUpdate(const TUpdateFiles& files, const TVersionText& version);
    const QString& GetError() const { return error_; }

    /// Replaces the installed files, either all or none; no terminal may run meanwhile. The archive is kept
    /// as update.old.zip. Returns an error message, or an empty text if it succeeded.
    QString Install();

private:
    TUpdateFiles files_;
    platform::TFileSwap swap_;
    QStringList unpacked_;
    QString error_;
};

}  // namespace updater
