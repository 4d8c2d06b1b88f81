#pragma once

#include <QDateTime>
#include <QString>

namespace foundation {

/// Gets the time of the last change and the size; either may be null. False if the file can't be opened.
bool GetFileTimeAndSize(const QString& path, QDateTime* time = nullptr, qint64* size = nullptr);

/// Makes a text from a server or a user safe as the name of one file or folder. Separators, other forbidden
/// characters, and dots that could lead to another folder become %XX; ordinary codes and names stay the same.
QString SafeFileName(const QString& text);

/// The path of a file in the folder of a page style: NewPages_Css\<style>\<file>.
QString GetPageCssPath(const QString& style, const QString& file);

/// Renames a file that can't be read to *.bak, so that it isn't overwritten, and tells the user. `reason` is
/// the beginning of that message.
void KeepDamagedFile(const QString& file, const QString& reason);

}  // namespace foundation
