#include "tradeprog/windows/PriceEdit.h"

#include <QRegularExpressionValidator>
#include <QToolButton>
#include <QWheelEvent>

#include <cmath>

namespace tradeprog {
namespace {

constexpr int WheelNotch = 120;
constexpr int ArrowWidth = 16;

}  // namespace

TNumberEdit::TNumberEdit(bool withPoint, QWidget* parent) : QLineEdit(QStringLiteral("0"), parent) {
    // Longer than any order takes: what is typed too much must be seen, and refused, not dropped.
    const QString form =
        withPoint ? QStringLiteral("[0-9]{0,10}(\\.[0-9]{0,5})?") : QStringLiteral("[0-9]{0,15}");
    setValidator(new QRegularExpressionValidator(QRegularExpression(form), this));
    setAlignment(Qt::AlignRight);
    setContextMenuPolicy(Qt::NoContextMenu);
    connect(this, &QLineEdit::textEdited, this, &TNumberEdit::Edited);
    setTextMargins(0, 0, ArrowWidth, 0);
    const auto arrow = [this](Qt::ArrowType type, int steps) {
        auto* button = new QToolButton(this);
        button->setArrowType(type);
        button->setAutoRaise(true);
        button->setAutoRepeat(true);
        button->setFocusPolicy(Qt::NoFocus);
        button->setCursor(Qt::ArrowCursor);
        connect(button, &QToolButton::clicked, this, [this, steps] { StepBy(steps); });
        return button;
    };
    up_ = arrow(Qt::UpArrow, 1);
    down_ = arrow(Qt::DownArrow, -1);
}

void TNumberEdit::StepBy(int steps) {
    // Steps are decimal fractions: rounded, so that 0.1 + 0.2 reads 0.3.
    const double value = std::round((text().toDouble() + steps * step_) * 10000) / 10000;
    setText(value > 0 ? QString::number(value, 'g', 15) : QStringLiteral("0"));
    Q_EMIT Edited();
}

void TNumberEdit::focusInEvent(QFocusEvent* event) {
    QLineEdit::focusInEvent(event);
    if (event->reason() == Qt::PopupFocusReason || event->reason() == Qt::ActiveWindowFocusReason) return;
    selectAll();
    Q_EMIT Entered();
}

void TNumberEdit::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    if (!(text().toDouble() > 0)) setText(QStringLiteral("0"));
}

void TNumberEdit::resizeEvent(QResizeEvent* event) {
    QLineEdit::resizeEvent(event);
    const QRect arrows = rect().adjusted(width() - ArrowWidth - 1, 1, -1, -1);
    up_->setGeometry(arrows.adjusted(0, 0, 0, -arrows.height() / 2));
    down_->setGeometry(arrows.adjusted(0, arrows.height() / 2, 0, 0));
}

void TNumberEdit::wheelEvent(QWheelEvent* event) {
    if (!hasFocus()) return event->ignore();
    turn_ += event->angleDelta().y();
    const int steps = turn_ / WheelNotch;
    turn_ -= steps * WheelNotch;
    if (steps != 0) StepBy(steps);
    event->accept();
}

}  // namespace tradeprog
