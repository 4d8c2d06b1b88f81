#pragma once

#include <QPixmap>

class QPainter;
class QRect;

/// The terminal's own pictures, painted for the pixel ratio at hand.
namespace shell {

/// A square sign of `size` points.
QPixmap Logo(int size, qreal pixelRatio);

/// Backdrop of splash and login: rising bars over a dark ground, with the name of the program.
void PaintBanner(QPainter& painter, const QRect& area);

}  // namespace shell
