#pragma once

#include <QString>

#include <optional>

class QWidget;

/// The password of a protected formula. `stored` is its enciphered form, see `formula::EncipherPassword`.
namespace editors {

/// Asks for the password. Returns true if the user entered the right one.
bool EnterPassword(const QString& stored, QWidget* parent);

/// Asks for a new password. With `change`, the user has to enter the present one, too, and can remove the
/// password by leaving the new one empty. Nothing if he cancelled.
std::optional<QString> SetPassword(bool change, const QString& stored, QWidget* parent);

}  // namespace editors
