#pragma once

#include <QString>

namespace platform {

/// Turns a password into a text for a settings file that only this user can turn back: AES-GCM under a random
/// key that lies outside the program folder. An empty text stays empty. Also empty when no key can be kept,
/// so that nothing is ever stored in the clear.
QString ProtectText(const QString& text);

/// The password again; empty when the text was changed or the key is another one. A text that ProtectText did
/// not make (a file of an earlier version) comes back unchanged.
QString UnprotectText(const QString& text);

}  // namespace platform
