#include "controls/skin/ColorCheckBox.h"

#include <QPainter>
#include <QStyle>

#include "controls/skin/Theme.h"

namespace controls {

namespace {
constexpr int TextLeft = 17;
}

TColorCheckBox::TColorCheckBox(const QString& text, QWidget* parent) : QCheckBox(text, parent) {}

QColor TColorCheckBox::GetColor() const {
    return color_.isValid() ? color_ : palette().color(QPalette::Window);
}

void TColorCheckBox::SetColor(const QColor& color) {
    color_ = color;
    update();
}

QSize TColorCheckBox::sizeHint() const {
    const QSize text = fontMetrics().size(Qt::TextShowMnemonic, this->text());
    return {TextLeft + text.width() + 2, qMax(16, text.height() + 2)};
}

void TColorCheckBox::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    if (color_.isValid()) painter.fillRect(rect(), color_);
    const QColor frame = hasFocus() ? theme::Accent : QColor(128, 128, 128);
    DrawCheckIndicator(painter, {0, 2 + (height() - 16) / 2}, checkState(), isEnabled(), frame);
    style()->drawItemText(&painter, rect().adjusted(TextLeft, 0, 0, 0),
                          Qt::AlignLeft | Qt::AlignVCenter | Qt::TextShowMnemonic, palette(), isEnabled(),
                          text(), QPalette::WindowText);
}

}  // namespace controls
