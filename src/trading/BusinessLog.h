#pragma once

#include <QString>

namespace trading {

/// Adds the text to the day's file of what was traded, BusinessLogyyyymmdd.txt in the folder, which is made
/// when it is missing. The line is in the file when this returns.
void AppendBusinessLog(const QString& folder, const QString& text);

}  // namespace trading
