#pragma once

#include <optional>

#include "datacenter/DataCenter.h"

/// Keeps ticks and minutes of past days in the folder DiskCache_His, in one file of raw records per code and
/// day.
namespace datacenter {

std::optional<THisData> LoadDiskHistory(const TDataID& id, foundation::TSec1900 day);
void SaveDiskHistory(const TDataID& id, foundation::TSec1900 day, const QByteArray& records);
void RemoveDiskHistory(const TDataID& id, foundation::TSec1900 day);
/// Deletes the files of these codes. To be called when the server has reset their data, or when they have
/// another contract or price unit.
void ClearDiskHistory(const std::vector<TQuoteCode>& codes);

/// Converts the raw records of an answer or a file; std::nullopt if the length is wrong.
std::optional<THisData> ReadHistory(EPeriodKind kind, qint32 position, QByteArrayView records);

}  // namespace datacenter
