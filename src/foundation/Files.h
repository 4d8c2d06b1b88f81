#pragma once

#include <QDateTime>
#include <QString>

namespace foundation {

/// Time of the last change and size; both outputs may be left out. False when the file can't be opened.
bool GetFileTimeAndSize(const QString& path, QDateTime* time = nullptr, qint64* size = nullptr);

/// A text from a server or a user as the name of one file or folder: separators, other characters that names
/// can't hold and dots that would lead elsewhere are written as %XX. Ordinary codes and names stay as they
/// are.
QString SafeFileName(const QString& text);

/// A file in the folder of a page style: NewPages_Css\<style>\<file>.
QString GetPageCssPath(const QString& style, const QString& file);

/// Renames a file that can't be understood to *.bak, so that nothing the program writes later destroys it,
/// and tells the user.
void KeepDamagedFile(const QString& file, const QString& reason);

}  // namespace foundation
