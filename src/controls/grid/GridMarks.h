#pragma once

#include <QPoint>

namespace controls {

class TXGraphic;

/// A small red clock that runs on with `countdown` and comes round every six steps. Painted as a shape, so
/// that it needs no symbol font.
void DrawWaitingMark(TXGraphic& graphic, const QPoint& at, int countdown);

}  // namespace controls
