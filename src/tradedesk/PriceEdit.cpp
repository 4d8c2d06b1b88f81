#include "tradedesk/PriceEdit.h"

#include <QKeyEvent>
#include <QToolButton>
#include <QWheelEvent>

#include <algorithm>
#include <cmath>

namespace tradedesk {

namespace {
constexpr int ButtonWidth = 16, WheelNotch = 120;
}

TPriceEdit::TPriceEdit(int stepDecimals, QWidget* parent)
    : QLineEdit(QStringLiteral("0"), parent), decimals_(stepDecimals) {
    if (decimals_ == 0) return;
    const auto make = [this](Qt::ArrowType arrow, int steps) {
        auto* button = new QToolButton(this);
        button->setArrowType(arrow);
        button->setAutoRaise(true);
        button->setAutoRepeat(true);
        button->setFocusPolicy(Qt::NoFocus);
        button->setCursor(Qt::ArrowCursor);
        connect(button, &QToolButton::clicked, this, [this, steps] { Step(steps); });
        return button;
    };
    up_ = make(Qt::UpArrow, 1);
    down_ = make(Qt::DownArrow, -1);
    setTextMargins(0, 0, ButtonWidth, 0);
}

void TPriceEdit::Step(int steps) {
    bool isNumber = false;
    const double price = text().toDouble(&isNumber);
    if (decimals_ == 0 || !isNumber || isReadOnly()) return;
    // What has more decimals keeps them.
    const int decimals = std::max(decimals_, int(text().section(u'.', 1).size()));
    const double stepped = price + steps * std::pow(10.0, -decimals_);
    setText(QString::number(std::max(stepped, 0.0), 'f', decimals));
}

void TPriceEdit::keyPressEvent(QKeyEvent* event) {
    if (decimals_ == 0 || (event->key() != Qt::Key_Up && event->key() != Qt::Key_Down))
        return QLineEdit::keyPressEvent(event);
    Step(event->key() == Qt::Key_Up ? 1 : -1);
}

void TPriceEdit::wheelEvent(QWheelEvent* event) {
    if (decimals_ == 0 || !hasFocus()) return event->ignore();
    turned_ += event->angleDelta().y();
    Step(turned_ / WheelNotch);
    turned_ %= WheelNotch;
}

void TPriceEdit::resizeEvent(QResizeEvent* event) {
    QLineEdit::resizeEvent(event);
    if (!up_) return;
    const int half = height() / 2;
    up_->setGeometry(width() - ButtonWidth - 1, 1, ButtonWidth, half - 1);
    down_->setGeometry(width() - ButtonWidth - 1, half, ButtonWidth, half - 1);
}

}  // namespace tradedesk
