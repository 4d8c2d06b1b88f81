#pragma once

#include <QString>
#include <QStringList>

#include <functional>

namespace foundation {

/// One line in log.txt: date and time, four blanks, the text. The file is kept below 2 MB. Any thread.
void WriteLog(const QString& text);

/// A line for the network log window, with the time before it (the last 1000 are kept). User-interface
/// thread.
void AddNetLog(const QString& text);
QStringList GetNetLog();
/// Called for every new line; replaces the listener before it.
void SetNetLogListener(std::function<void(const QString&)> listener);

}  // namespace foundation
