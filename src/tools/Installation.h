#pragma once

#include <QStringList>

namespace tools {

/// Letter of the drive on which a client was installed; empty when none is, or when the value names no single
/// drive.
QString InstalledDrive();

/// The exchange's client programs.
QStringList ClientPrograms();

/// Ends the programs that run from the folders on that drive, and removes what setup programs have put on the
/// machine: shortcuts, these folders, the setup files beside them, and when nothing of these is left the
/// registry values. Links are removed, never followed. Gives what can't be removed; another try may go on
/// there.
QStringList RemoveInstallation(const QString& drive, const QStringList& programs);

}  // namespace tools
