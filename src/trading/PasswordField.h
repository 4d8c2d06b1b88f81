#pragma once

#include <QString>

namespace trading {

/// A bank password as transfer requests carry it: digits only, another text each time. The two constants are
/// those of the server that reads it. Passwords beyond 255 bytes are cut.
QString ScramblePasswordField(const QString& password, quint32 c1, quint32 c2);
/// The same with a seed of six digits.
QString ScramblePasswordField(const QString& password, quint32 c1, quint32 c2, quint32 seed);

}  // namespace trading
