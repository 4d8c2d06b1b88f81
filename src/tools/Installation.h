#pragma once

#include <QStringList>

namespace tools {

/// Letter of the drive on which a client was installed; empty if there is none, or if the registry value
/// names no single drive.
QString InstalledDrive();

/// File names of the exchange's client programs.
QStringList ClientPrograms();

/// Ends the programs that run from the client folders on that drive, and removes what setup programs have
/// installed: shortcuts, these folders, the setup files beside them and, if all that is gone, the registry
/// values. Links are removed, never followed. Returns the paths that couldn't be removed; another call tries
/// them again.
QStringList RemoveInstallation(const QString& drive, const QStringList& programs);

}  // namespace tools
