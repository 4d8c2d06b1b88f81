#pragma once

#include <QString>

namespace tools {

/// The downloaded setup archive of a new version. Its setup program may only run if the publisher has signed
/// it.
struct TSetupPackage {
    QString Folder;     // with trailing separator
    QString Publisher;  // certificate file

    QString Archive() const { return Folder + QStringLiteral("Oxbow3SetupNew.zip"); }
    QString Program() const { return Folder + QStringLiteral("QZ3Setup.exe"); }
    /// Removes the archive and the program of an earlier run.
    void Clear() const;
    /// Extracts the setup program if the publisher has signed it; otherwise returns false and extracts
    /// nothing.
    bool Unpack() const;
};

/// The folder for setup files: the drive on which the client is installed, or else the program's own folder.
QString SetupFolder();

}  // namespace tools
