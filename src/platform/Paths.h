#pragma once

#include <QString>

/// Folders and files of the program folder. Every file is opened through a path that ResolvePath has seen.
namespace platform {

/// Turns "\" into "/" and finds each part of the path without regard to letter case, an exact match first.
/// Parts that do not exist stay as they are written.
QString ResolvePath(const QString& path);

/// Folder of the running program, or the one set last; with trailing separator, like the three below. An
/// empty one gives back the program's own.
QString GetAppFolder();
void SetAppFolder(const QString& folder);

QString GetSystemFolder();
QString GetUserFolder();
QString GetPrivateFolder();

/// ResolvePath(GetAppFolder() + relativePath).
QString AppPath(const QString& relativePath);

/// Deletes all files in the folder and below, keeps the folders; a missing folder is no error.
void ClearFolder(const QString& path);

/// Writes the bytes to a temporary file beside the target and renames it, so that a reader finds the old
/// content or the new one, never a part. Creates missing folders, and leaves a file alone that holds the same
/// already. `error` gets a sentence for the user.
bool WriteFileSafely(const QString& path, const QByteArray& bytes, QString* error = nullptr);

/// The whole file; std::nullopt-like: `ok` tells whether it could be read.
QByteArray ReadWholeFile(const QString& path, bool* ok = nullptr);

}  // namespace platform
