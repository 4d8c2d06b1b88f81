#pragma once

#include <QString>
#include <QStringList>

#include <functional>

namespace foundation {

/// Writes one line to log.txt: date, time, four blanks and the text. The file is kept below 2 MB. Can be
/// called from any thread.
void WriteLog(const QString& text);

/// Adds a line with the time to the network log window, which keeps the last 1000. For the user-interface
/// thread only.
void AddNetLog(const QString& text);
QStringList GetNetLog();
/// Sets the function that is called for every new line, in place of the previous one.
void SetNetLogListener(std::function<void(const QString&)> listener);

}  // namespace foundation
