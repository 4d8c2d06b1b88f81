#pragma once

#include <QStringList>

namespace tools {

/// Letter of the drive on which a client was installed; empty when none is, or when the value names no single
/// drive.
QString InstalledDrive();

/// The exchange's client programs.
QStringList ClientPrograms();

/// Ends the programs and removes what setup programs have put on the machine: registry values, shortcuts, and
/// the folders and setup files on that drive. What isn't there, or can't be removed, is passed over. Links
/// are removed, never followed.
void RemoveInstallation(const QString& drive, const QStringList& programs);

}  // namespace tools
