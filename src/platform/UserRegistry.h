#pragma once

#include <QString>

/// What setup programs store outside the program folder: registry values, drive letters and shortcuts. All of
/// it belongs to the user who runs the program. An INI file takes the place of the Windows registry.
namespace platform {

QString ReadRegistry(const QString& key, const QString& name, const QString& fallback = {});
bool WriteRegistry(const QString& key, const QString& name, const QString& value);
void DeleteRegistryKey(const QString& key);

/// The folder that stands for a Windows drive; empty unless the text is one letter from A to Z.
QString DriveFolder(const QString& letter);

QString DesktopFolder();
/// The folder with the entries of the start menu.
QString ProgramsFolder();
/// Replaces the ending ".lnk" of a Windows shortcut by that of this system.
QString ShortcutName(const QString& name);

}  // namespace platform
