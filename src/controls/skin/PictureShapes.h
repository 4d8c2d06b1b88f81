#pragma once

class QPainter;
class QRectF;

/// The artwork of the built-in pictures, as shapes that fill the rectangle they are given.
namespace controls::shapes {

/// Button of a tab set's scroller.
void DrawScrollButton(QPainter& painter, const QRectF& rect, bool pointsRight, bool pushed);

/// Tabs hang from the top edge and grow narrower downwards; neighbours overlap at their slants.
void DrawUnselectedTab(QPainter& painter, const QRectF& rect);
void DrawSelectedTab(QPainter& painter, const QRectF& rect);
void DrawAddTab(QPainter& painter, const QRectF& rect);

void DrawBarArrow(QPainter& painter, const QRectF& rect, bool pointsRight);
void DrawBarThumb(QPainter& painter, const QRectF& rect);
void DrawDropDownButton(QPainter& painter, const QRectF& rect);

/// Arrow of the classic tab scroller, outlined in lime; white inside while pushed.
void DrawClassicArrow(QPainter& painter, const QRectF& rect, bool pointsRight, bool pushed, bool enabled);

}  // namespace controls::shapes
