#pragma once

#include <QString>

namespace trading {

/// Appends a line to the day's trade log, BusinessLogyyyymmdd.txt in this folder, which is created if it is
/// missing. The line has been written when this returns.
void AppendBusinessLog(const QString& folder, const QString& text);

}  // namespace trading
