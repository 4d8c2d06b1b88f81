#include "dialogs/InputRules.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QDoubleValidator>
#include <QIntValidator>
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

/// The middle button would insert what was last selected anywhere. Lists tell of a double click whatever
/// button it was.
bool IsStray(const QWidget& widget, const QMouseEvent& event) {
    if (event.button() == Qt::MiddleButton && qobject_cast<const QLineEdit*>(&widget))
        return IsTypedPlainly(widget);
    return event.type() == QEvent::MouseButtonDblClick && event.button() != Qt::LeftButton &&
           qobject_cast<const QAbstractItemView*>(widget.parentWidget());
}

}  // namespace

bool IsTypedPlainly(const QWidget& field) {
    for (const QWidget* box : {&field, static_cast<const QWidget*>(field.parentWidget())})
        if (qobject_cast<const QAbstractSpinBox*>(box)) return true;
    const auto* const list = qobject_cast<const QComboBox*>(&field);
    const auto* const line = list ? list->lineEdit() : qobject_cast<const QLineEdit*>(&field);
    return line && (qobject_cast<const controls::TNumberLine*>(line) ||
                    qobject_cast<const QIntValidator*>(line->validator()) ||
                    qobject_cast<const QDoubleValidator*>(line->validator()) ||
                    line->inputMethodHints() & (Qt::ImhExclusiveInputMask | Qt::ImhHiddenText));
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
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonRelease:
        case QEvent::MouseButtonDblClick:
            return IsStray(widget, *static_cast<QMouseEvent*>(event));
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
