#pragma once

#include "controls/XGraphic.h"
#include "kline/Chart.h"

#include <QRegion>

#include <optional>

namespace kline {

/// The crosshair with its value and its date, on the screen layer.
struct TCrosshair {
    QPointF Point;
    QRectF Across;   // the level line, as high as a pixel
    QRectF Upright;  // through all panes
    QString Value, Date;
    QRectF ValueTag, DateTag;
    QFont ValueFont, DateFont;

    QRegion Area() const;
};

/// Nothing while it is off or the cursor is outside the plots.
std::optional<TCrosshair> LayoutCrosshair(const TChart& chart);
void PaintCrosshair(controls::TXGraphic& graphic, const TChart& chart, const TCrosshair& crosshair);

/// The date tag of a bar time; empty for a period that has none.
QString BarTimeText(int periodKind, quint32 time);

}  // namespace kline
