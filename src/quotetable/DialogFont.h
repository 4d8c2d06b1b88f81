#pragma once

class QWidget;

namespace quotetable {

/// Gives the dialog and everything in it the user-interface font; sizes, colours and styles stay.
void ApplyPriceDialogFont(QWidget& dialog);

}  // namespace quotetable
