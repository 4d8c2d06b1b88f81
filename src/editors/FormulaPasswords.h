#pragma once

#include <QString>

#include <optional>

class QWidget;

/// The password of a protected formula. What is stored is its enciphered form (formula::EncipherPassword).
namespace editors {

/// True when the user typed the right one.
bool EnterPassword(const QString& stored, QWidget* parent);

/// A new password; with `change` only after the present one, which the user then may also take away: an empty
/// one. Nothing when the user cancelled.
std::optional<QString> SetPassword(bool change, const QString& stored, QWidget* parent);

}  // namespace editors
