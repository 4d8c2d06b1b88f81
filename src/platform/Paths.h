#pragma once

#include <QString>

/// Paths of files and folders in the program folder. Every path goes through `ResolvePath` before it is
/// opened.
namespace platform {

/// Turns "\" into "/", and finds each part of the path without regard to letter case, an exact match first.
/// Parts that don't exist stay unchanged.
QString ResolvePath(const QString& path);

/// The folder of the running program, or the one that `SetAppFolder` has set; setting an empty one undoes
/// that. It ends with "/", like the three below.
QString GetAppFolder();
void SetAppFolder(const QString& folder);

QString GetSystemFolder();
QString GetUserFolder();
QString GetPrivateFolder();

/// ResolvePath(GetAppFolder() + relativePath).
QString AppPath(const QString& relativePath);

/// Deletes all files in the folder and below, keeps the folders; a missing folder is no error.
void ClearFolder(const QString& path);

/// Writes the bytes to a temporary file beside the target and renames that, so that readers find the old
/// content or the new one, never a part. Creates missing folders. A file that already has this content is not
/// changed. `error` gets a sentence for the user.
bool WriteFileSafely(const QString& path, const QByteArray& bytes, QString* error = nullptr);

/// Reads a whole file; `ok` tells whether it could be read.
QByteArray ReadWholeFile(const QString& path, bool* ok = nullptr);

}  // namespace platform
