#include "dialogs/InputRules.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QLineEdit>
#include <QWheelEvent>

#include "controls/NumberLine.h"
#include "controls/WheelNotches.h"

namespace dialogs {

namespace {

/// By whole notches: a part of one would select the text in the middle of typing.
bool TurnNumber(QWidget& box, QWheelEvent& event) {
    if (!controls::IsTurned(box)) {
        event.ignore();
        return true;
    }
    const int notches = controls::TakeNotches(box, event);
    const QPoint turn(0, notches * QWheelEvent::DefaultDeltasPerStep);
    if (notches != 0 && event.angleDelta() == turn) return false;
    event.accept();
    if (notches == 0) return true;
    QWheelEvent whole(event.position(), event.globalPosition(), {}, turn, event.buttons(), event.modifiers(),
                      Qt::NoScrollPhase, event.inverted());
    whole.setTimestamp(event.timestamp());
    QCoreApplication::sendEvent(&box, &whole);
    return true;
}

}  // namespace

bool IsTypedPlainly(const QWidget& field) {
    for (const QWidget* box : {&field, static_cast<const QWidget*>(field.parentWidget())})
        if (qobject_cast<const QAbstractSpinBox*>(box)) return true;
    const auto* const list = qobject_cast<const QComboBox*>(&field);
    const auto* const line = list ? list->lineEdit() : qobject_cast<const QLineEdit*>(&field);
    return line && (qobject_cast<const controls::TNumberLine*>(line) ||
                    line->inputMethodHints() & (Qt::ImhExclusiveInputMask | Qt::ImhHiddenText));
}

bool IsStray(const QObject& receiver, const QEvent& event) {
    if (event.type() != QEvent::MouseButtonPress && event.type() != QEvent::MouseButtonRelease &&
        event.type() != QEvent::MouseButtonDblClick)
        return false;
    const Qt::MouseButton button = static_cast<const QMouseEvent&>(event).button();
    if (const auto* const line = qobject_cast<const QLineEdit*>(&receiver))
        return button == Qt::MiddleButton && IsTypedPlainly(*line);
    return event.type() == QEvent::MouseButtonDblClick && button != Qt::LeftButton &&
           qobject_cast<const QAbstractItemView*>(receiver.parent());
}

TInputRules::TInputRules() {
    qApp->installEventFilter(this);
}

bool TInputRules::eventFilter(QObject* watched, QEvent* event) {
    if (!watched->isWidgetType()) return false;
    auto& widget = static_cast<QWidget&>(*watched);
    const auto isNumber = [&] { return qobject_cast<QAbstractSpinBox*>(&widget) != nullptr; };
    const auto isList = [&] { return qobject_cast<QComboBox*>(&widget) != nullptr; };
    switch (event->type()) {
        case QEvent::InputMethodQuery:
            if (!IsTypedPlainly(widget)) return false;
            watched->event(event);
            static_cast<QInputMethodQueryEvent*>(event)->setValue(Qt::ImEnabled, false);
            return true;
        case QEvent::Polish:
            // What is typed goes on where it began, wherever the pointer rests.
            if (widget.focusPolicy() == Qt::WheelFocus && (isNumber() || isList()))
                widget.setFocusPolicy(Qt::StrongFocus);
            return false;
        case QEvent::Wheel:
            if (isNumber()) return TurnNumber(widget, *static_cast<QWheelEvent*>(event));
            if (!isList()) return false;
            event->ignore();  // a touch would change it unseen
            return true;
        default:
            return false;
    }
}

}  // namespace dialogs
