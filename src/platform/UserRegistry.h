#pragma once

#include <QString>

/// What setup programs leave on the machine beside the installed folder: values by key and name, drive
/// letters, and shortcuts. All of it belongs to the user who runs the program.
namespace platform {

QString ReadRegistry(const QString& key, const QString& name, const QString& fallback = {});
bool WriteRegistry(const QString& key, const QString& name, const QString& value);
void DeleteRegistryKey(const QString& key);

/// The folder that stands for a drive; empty unless the text is exactly one letter from A to Z.
QString DriveFolder(const QString& letter);

QString DesktopFolder();
/// Of the start menu.
QString ProgramsFolder();
/// "交易客户端.lnk" under the name that this system gives its shortcuts.
QString ShortcutName(const QString& name);

}  // namespace platform
