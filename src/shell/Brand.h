#pragma once

#include <QPixmap>

class QPainter;
class QRect;

/// The terminal's logo and banner, painted at the resolution of the screen.
namespace shell {

/// The logo, a square of `size` points.
QPixmap Logo(int size, qreal pixelRatio);

/// Paints the background of the splash window: rising bars over a dark ground.
void PaintBanner(QPainter& painter, const QRect& area);

}  // namespace shell
