#pragma once

#include <optional>

#include "datacenter/DataCenter.h"

/// Ticks and minutes of past days in DiskCache_His, one file of raw records per code and day.
namespace datacenter {

std::optional<THisData> LoadDiskHistory(const TDataID& id, foundation::TSec1900 day);
void SaveDiskHistory(const TDataID& id, foundation::TSec1900 day, const QByteArray& records);
/// After the server issued the code's data anew.
void ClearDiskHistory(const TQuoteCode& code);

/// The records of an answer or a file in the form of their kind; std::nullopt for a wrong length.
std::optional<THisData> ReadHistory(EPeriodKind kind, qint32 position, QByteArrayView records);

}  // namespace datacenter
