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
/// Where to read a file below User\: a missing one is copied from the delivered default. Where that can't be
/// done, the default itself is named. Empty when there is neither.
QString FindUserFile(const QString& file);
/// Begins a missing file with the content, so that the user finds one to work in.
void BeginUserFile(const QString& file, const QByteArray& content);

/// Leaves a file alone that holds the content already.
bool UpdateUserFile(const QString& file, const QByteArray& content, QString* error = nullptr);
/// The lines of a GBK text file.
QStringList ReadLines(const QString& file, bool* found = nullptr);

/// Path of the first file of that name in the folder, else in its sub-folders, letter case ignored; empty
/// when there is none.
QString FindFileInTree(const QString& folder, const QString& name);

/// The whole number that a text is, else the fallback.
int TextToInt(const QString& text, int fallback);
/// The numbers in a list, without the items that are none.
std::vector<int> TextToInts(const QString& text, QChar separator);

/// A length byte and GBK text in a field of `size` bytes.
QString ReadShortField(datacenter::TByteReader& reader, int size);
void WriteShortField(datacenter::TByteWriter& writer, const QString& text, int size);
/// A 32-bit count of records of that size, checked against the bytes left.
std::optional<int> ReadCount(datacenter::TByteReader& reader, int recordSize);

}  // namespace quotetable
