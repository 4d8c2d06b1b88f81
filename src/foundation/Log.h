#pragma once

#include <QString>
#include <QStringList>

#include <functional>

namespace foundation {

/// One line in log.txt: date and time, four blanks, the text. The file is kept below 2 MB. Any thread.
void WriteLog(const QString& text);

/// A line for the network log window (the last 1000 are kept while it does not exist). User-interface thread.
void AddNetLog(const QString& text);
QStringList GetNetLog();
/// Called for every new line; replaces the listener before it.
void SetNetLogListener(std::function<void(const QString&)> listener);

}  // namespace foundation
