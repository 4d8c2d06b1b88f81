#pragma once

class QPainter;
class QRectF;

/// Functions that draw the built-in pictures of tabs, scroll bars and buttons. Each picture fills the given
/// rectangle.
namespace controls::shapes {

/// The button that scrolls a tab set.
void DrawScrollButton(QPainter& painter, const QRectF& rect, bool pointsRight, bool pushed);

/// Tabs hang from the top edge and become narrower downwards; neighbours overlap at their slanted sides.
void DrawUnselectedTab(QPainter& painter, const QRectF& rect);
void DrawSelectedTab(QPainter& painter, const QRectF& rect);
void DrawAddTab(QPainter& painter, const QRectF& rect);

void DrawBarArrow(QPainter& painter, const QRectF& rect, bool pointsRight);
void DrawBarThumb(QPainter& painter, const QRectF& rect);
void DrawDropDownButton(QPainter& painter, const QRectF& rect);

/// The arrow that scrolls a classic tab set, outlined in lime; white inside while pushed.
void DrawClassicArrow(QPainter& painter, const QRectF& rect, bool pointsRight, bool pushed, bool enabled);

}  // namespace controls::shapes
