#pragma once

#include <QStringList>

#include <optional>
#include <vector>

#include "datacenter/Frames.h"

/// The quote table's files below User\. Each may have a delivered default at the same place below
/// System\market\.
namespace quotetable {

/// Copies the delivered sector files on the first use, that is while User\market\ is missing.
void EnsureUserMarketFolder();
/// Path from which to read a file below User\. If it is missing, the delivered default is copied there first.
/// If that fails, the path is that of the default. Empty if there is no default.
QString FindUserFile(const QString& file);
/// Creates a file with this content if it is missing, so that the user can edit it.
void BeginUserFile(const QString& file, const QByteArray& content);

/// Writes a file, unless it has this content already.
bool UpdateUserFile(const QString& file, const QByteArray& content, QString* error = nullptr);
/// The lines of a GBK text file.
QStringList ReadLines(const QString& file, bool* found = nullptr);

/// Path of the first file of that name in the folder, else in its sub-folders, letter case ignored; empty
/// when there is none.
QString FindFileInTree(const QString& folder, const QString& name);

/// Reads a whole number; `fallback` if the text isn't one.
int TextToInt(const QString& text, int fallback);
/// Reads a list of whole numbers. Other items are left out.
std::vector<int> TextToInts(const QString& text, QChar separator);

/// Read and write a field of `size` bytes: a length byte, then GBK text.
QString ReadShortField(datacenter::TByteReader& reader, int size);
void WriteShortField(datacenter::TByteWriter& writer, const QString& text, int size);
/// Reads a 32-bit number of records. `std::nullopt` if the remaining bytes are too few for them.
std::optional<int> ReadCount(datacenter::TByteReader& reader, int recordSize);

}  // namespace quotetable
