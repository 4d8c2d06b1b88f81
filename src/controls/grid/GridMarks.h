#pragma once

#include <QPoint>

namespace controls {

class TXGraphic;

/// Small red marks over a grid's corner, painted as shapes so that they need no symbol font.

/// A clock that runs on with `countdown`; it comes round every six steps.
void DrawWaitingMark(TXGraphic& graphic, const QPoint& at, int countdown);
/// An arrow up (ascending) or down.
void DrawSortArrow(TXGraphic& graphic, const QPoint& at, bool ascending);

}  // namespace controls
