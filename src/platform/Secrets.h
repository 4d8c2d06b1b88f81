#pragma once

#include <QString>

namespace platform {

/// Encrypts a password for a settings file, so that only this user can decrypt it: by AES-GCM with a random
/// key that is stored outside the program folder. The result is empty for an empty text, and also if the key
/// can't be stored, so that no password is ever saved as plain text.
QString ProtectText(const QString& text);

/// Decrypts a text of `ProtectText`; empty if the text was changed or the key is another one. A plain text,
/// as earlier versions saved it, is returned unchanged.
QString UnprotectText(const QString& text);

}  // namespace platform
