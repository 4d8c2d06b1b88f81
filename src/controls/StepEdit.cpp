#include "controls/StepEdit.h"

#include <QToolButton>
#include <QWheelEvent>

namespace controls {

namespace {
constexpr int ArrowWidth = 16, WheelNotch = 120;
}

TStepEdit::TStepEdit(const QString& text, bool steps, QWidget* parent) : QLineEdit(text, parent) {
    if (!steps) return;
    const auto arrow = [this](Qt::ArrowType type, int step) {
        auto* button = new QToolButton(this);
        button->setArrowType(type);
        button->setAutoRaise(true);
        button->setAutoRepeat(true);
        button->setFocusPolicy(Qt::NoFocus);
        button->setCursor(Qt::ArrowCursor);
        connect(button, &QToolButton::clicked, this, [this, step] { StepBy(step); });
        return button;
    };
    up_ = arrow(Qt::UpArrow, 1);
    down_ = arrow(Qt::DownArrow, -1);
    setTextMargins(0, 0, ArrowWidth, 0);
}

void TStepEdit::resizeEvent(QResizeEvent* event) {
    QLineEdit::resizeEvent(event);
    if (!HasSteps()) return;
    const QRect arrows = rect().adjusted(width() - ArrowWidth - 1, 1, -1, -1);
    up_->setGeometry(arrows.adjusted(0, 0, 0, -arrows.height() / 2));
    down_->setGeometry(arrows.adjusted(0, arrows.height() / 2, 0, 0));
}

void TStepEdit::wheelEvent(QWheelEvent* event) {
    if (!HasSteps() || !hasFocus()) return event->ignore();
    turn_ += event->angleDelta().y();
    const int steps = turn_ / WheelNotch;
    turn_ -= steps * WheelNotch;
    if (steps != 0) StepBy(steps);
    event->accept();
}

}  // namespace controls
