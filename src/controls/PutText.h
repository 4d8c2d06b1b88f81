#pragma once

class QLineEdit;
class QString;

namespace controls {

/// Writes into a field in which the user types. While he is there the text comes selected: what he types
/// takes its place.
void PutText(QLineEdit& field, const QString& text);

/// A price that comes by itself, for a field that still stands at 0: not while he types one.
void OfferPrice(QLineEdit& field, const QString& price);

}  // namespace controls
