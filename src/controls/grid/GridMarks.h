#pragma once

#include <QPoint>

namespace controls {

class TXGraphic;

/// Draws a small red clock, whose hand moves as `countdown` falls, once round in six steps. It is painted as
/// a shape, so that no symbol font is needed.
void DrawWaitingMark(TXGraphic& graphic, const QPoint& at, int countdown);

}  // namespace controls
