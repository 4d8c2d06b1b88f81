#pragma once

class QWheelEvent;
class QWidget;

namespace controls {

/// Returns the whole notches that the wheel has turned over the widget since the last call, upwards positive.
/// Touch pads and fine wheels send parts of a notch, which are added up until the user pauses. With
/// `sideways`, horizontal turns count as well.
int TakeNotches(const QWidget& widget, const QWheelEvent& event, bool sideways = false);

/// Whether the wheel may change the number in this field: it has the focus, and isn't in an area that
/// scrolls.
bool IsTurned(const QWidget& field);

}  // namespace controls
