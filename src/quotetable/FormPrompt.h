#pragma once

#include <QString>

class QWidget;

/// Questions with a box that turns them off for good.
namespace quotetable {

/// True when the user agreed; only then `dontAsk` gets the state of the box.
bool ConfirmSectorDelete(const QString& message, bool& dontAsk, QWidget* parent);
bool ConfirmSectorSort(const QString& message, bool& dontAsk, QWidget* parent);

}  // namespace quotetable
