#pragma once

#include <QString>

namespace tools {

/// The setup archive of a new version: where it is put, and what must hold before anything of it runs.
struct TSetupPackage {
    QString Folder;     // with trailing separator
    QString Publisher;  // certificate file

    QString Archive() const { return Folder + QStringLiteral("Oxbow3SetupNew.zip"); }
    QString Program() const { return Folder + QStringLiteral("QZ3Setup.exe"); }
    /// Removes what an earlier run left.
    void Clear() const;
    /// Takes the setup program out of the archive when the publisher signed it; otherwise none is left
    /// behind.
    bool Unpack() const;
};

/// Setup files lie on the drive of the installation, else in the program's own folder.
QString SetupFolder();

}  // namespace tools
