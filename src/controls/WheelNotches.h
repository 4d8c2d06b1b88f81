#pragma once

class QWheelEvent;
class QWidget;

namespace controls {

/// The whole notches that the wheel has turned over the widget since the last call, upwards is positive.
/// Touch pads and fine wheels send parts of one, which add up while the turn goes on. `sideways`: such a turn
/// counts as well.
int TakeNotches(const QWidget& widget, const QWheelEvent& event, bool sideways = false);

/// Whether the wheel steps the number in this field: while the user is there, and nothing around it scrolls.
bool IsTurned(const QWidget& field);

}  // namespace controls
