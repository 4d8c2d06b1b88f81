#include "controls/WheelNotches.h"

#include <QScrollArea>
#include <QScrollBar>
#include <QWheelEvent>

namespace controls {

namespace {

constexpr quint64 Pause = 300;  // milliseconds without a movement that end a turn

struct TTurn {
    const QWidget* Widget = nullptr;
    quint64 Time = 0;
    int Rest = 0;
};

}  // namespace

int TakeNotches(const QWidget& widget, const QWheelEvent& event, bool sideways) {
    static TTurn turn;  // one for all widgets, as there is only one pointer
    const int height = event.angleDelta().y(),
              delta = height == 0 && sideways ? event.angleDelta().x() : height;
    if (delta == 0) return 0;
    const bool goesOn =
        turn.Widget == &widget && event.timestamp() - turn.Time < Pause && (delta > 0) == (turn.Rest > 0);
    const int turned = delta + (goesOn ? turn.Rest : 0), notches = turned / QWheelEvent::DefaultDeltasPerStep;
    turn = {&widget, event.timestamp(), turned % QWheelEvent::DefaultDeltasPerStep};
    return notches;
}

bool IsTurned(const QWidget& field) {
    for (const QWidget* around = field.parentWidget(); around; around = around->parentWidget())
        if (const auto* area = qobject_cast<const QScrollArea*>(around);
            area && area->verticalScrollBar()->maximum() > 0)
            return false;
    return field.hasFocus();
}

}  // namespace controls
