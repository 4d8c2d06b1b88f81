#include "shell/Brand.h"

#include <QPainter>
#include <QPainterPath>

#include <cmath>

namespace shell {
namespace {

const QColor Gold(226, 172, 72);
const QColor Leaf(86, 170, 104);

/// Paints the logo: three rising bars, like those of a chart, and a leaf.
void PaintSign(QPainter& painter, const QRectF& area) {
    painter.save();
    painter.translate(area.topLeft());
    painter.scale(area.width() / 100, area.height() / 100);
    painter.setPen(Qt::NoPen);
    painter.setBrush(Gold);
    constexpr QRectF Bars[] = {{14, 56, 14, 30}, {34, 38, 14, 48}, {54, 22, 14, 64}};
    for (const QRectF& bar : Bars)
        painter.drawRoundedRect(bar, 4, 4);
    QPainterPath leaf(QPointF(74, 86));
    leaf.cubicTo(70, 50, 78, 26, 92, 12);
    leaf.cubicTo(98, 40, 94, 68, 74, 86);
    painter.setBrush(Leaf);
    painter.drawPath(leaf);
    painter.restore();
}

}  // namespace

QPixmap Logo(int size, qreal pixelRatio) {
    QPixmap picture(QSize(size, size) * pixelRatio);
    picture.setDevicePixelRatio(pixelRatio);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    PaintSign(painter, QRectF(0, 0, size, size));
    return picture;
}

void PaintBanner(QPainter& painter, const QRect& area) {
    painter.save();
    painter.setClipRect(area);
    painter.setRenderHint(QPainter::Antialiasing);
    QLinearGradient ground(area.topLeft(), area.bottomRight());
    ground.setColorAt(0, QColor(20, 26, 34));
    ground.setColorAt(1, QColor(38, 44, 40));
    painter.fillRect(area, ground);

    painter.setPen(Qt::NoPen);
    constexpr int Step = 18;
    for (int i = 0; i * Step < area.width(); ++i) {
        const double rise = double(i * Step) / area.width();
        const double top =
            area.height() * (0.86 - 0.5 * rise + 0.07 * std::sin(i * 1.7) + 0.04 * std::sin(i * 0.6));
        const double length = 18 + 26 * std::abs(std::sin(i * 2.3));
        QColor color = std::sin(i * 2.9) > -0.2 ? QColor(214, 72, 64) : Leaf;
        color.setAlphaF(0.16 + 0.2 * rise);
        painter.setBrush(color);
        const double x = area.left() + i * Step;
        painter.drawRect(QRectF(x + 4, area.top() + top, 10, length));
        painter.drawRect(QRectF(x + 8.5, area.top() + top - 12, 1, length + 24));
    }
    painter.restore();
}

}  // namespace shell
