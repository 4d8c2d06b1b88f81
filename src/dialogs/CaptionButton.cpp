#include "dialogs/CaptionButton.h"

#include <QPainter>

#include "controls/skin/Theme.h"

namespace dialogs {

namespace theme = controls::theme;

TCaptionButton::TCaptionButton(TSign sign, QWidget* parent) : QAbstractButton(parent), sign_(sign) {
    setFocusPolicy(Qt::NoFocus);
    setAttribute(Qt::WA_Hover);
    setFixedSize(theme::CaptionButtonWidth, theme::CaptionHeight);
}

void TCaptionButton::SetSign(TSign sign) {
    sign_ = sign;
    update();
}

void TCaptionButton::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const bool hot = isEnabled() && underMouse();
    const QColor ground = !hot                    ? theme::Raised
                          : sign_ == TSign::Close ? theme::Danger
                          : isDown()              ? theme::Line
                                                  : theme::Button;
    if (hot) painter.fillRect(rect(), ground);

    const QColor color = !isEnabled() ? theme::Border : hot ? theme::BrightText : theme::Text;
    const QRect sign(width() / 2 - 5, height() / 2 - 5, 10, 10);
    const auto window = [&](const QRect& frame) {
        painter.fillRect(frame, color);
        painter.fillRect(frame.adjusted(1, 1, -1, -1), ground);
    };
    switch (sign_) {
        case TSign::Minimise:
            painter.fillRect(sign.left(), sign.center().y() + 1, 10, 1, color);
            break;
        case TSign::Maximise:
            window(sign);
            break;
        case TSign::Restore:
            window(sign.adjusted(2, 0, 0, -2));
            window(sign.adjusted(0, 2, -2, 0));
            break;
        case TSign::Close: {
            painter.setRenderHint(QPainter::Antialiasing);
            painter.setPen(QPen(color, 1.2));
            const QRectF cross = QRectF(sign).adjusted(0.5, 0.5, -0.5, -0.5);
            painter.drawLine(cross.topLeft(), cross.bottomRight());
            painter.drawLine(cross.topRight(), cross.bottomLeft());
            break;
        }
    }
}

}  // namespace dialogs
