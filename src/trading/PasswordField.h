#pragma once

#include <QString>

namespace trading {

/// Scrambles a bank password for a transfer request: digits only, and another text each time. `c1` and `c2`
/// are constants of the server that reads it. Passwords are cut after 255 bytes.
QString ScramblePasswordField(const QString& password, quint32 c1, quint32 c2);
/// The same with a seed of six digits.
QString ScramblePasswordField(const QString& password, quint32 c1, quint32 c2, quint32 seed);

}  // namespace trading
