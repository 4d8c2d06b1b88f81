#include "controls/StepEdit.h"

#include <QKeyEvent>
#include <QToolButton>
#include <QWheelEvent>

#include "controls/WheelNotches.h"

namespace controls {

namespace {
constexpr int ArrowWidth = 16;
}

void TStepEdit::AddArrows() {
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
    TNumberLine::resizeEvent(event);
    if (!up_) return;
    const QRect arrows = rect().adjusted(width() - ArrowWidth - 1, 1, -1, -1);
    up_->setGeometry(arrows.adjusted(0, 0, 0, -arrows.height() / 2));
    down_->setGeometry(arrows.adjusted(0, arrows.height() / 2, 0, 0));
}

void TStepEdit::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_Up && event->key() != Qt::Key_Down) return TNumberLine::keyPressEvent(event);
    StepBy(event->key() == Qt::Key_Up ? 1 : -1);
}

void TStepEdit::wheelEvent(QWheelEvent* event) {
    if (!IsTurned(*this)) return event->ignore();
    if (const int steps = TakeNotches(*this, *event); steps != 0) StepBy(steps);
    event->accept();
}

}  // namespace controls
