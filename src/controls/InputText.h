#pragma once

class QLineEdit;
class QString;

namespace controls {

/// Sets the text of a field in which the user may be typing. If the field has the focus, the text is
/// selected, so that the next key replaces it.
void SetInputText(QLineEdit& field, const QString& text);

/// Sets a price that the user has chosen by its button. None that comes by itself replaces it.
void SetChosenPrice(QLineEdit& field, const QString& price);

/// Sets a price that comes by itself, but only in a field that still has its initial 0, or the `former` one.
void SetPriceIfZero(QLineEdit& field, const QString& price, const QString& former = {});

}  // namespace controls
