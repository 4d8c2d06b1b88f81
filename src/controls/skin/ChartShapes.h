#pragma once

class QPainter;
class QRectF;

/// Functions that draw the built-in pictures of chart and detail pages. Each picture fills the given
/// rectangle.
namespace controls::shapes {

/// The top left corner of a page, highlighted if the page keeps a code of its own.
void DrawOwnCodeCorner(QPainter& painter, const QRectF& rect, bool lit);
/// The mark at the top edge of the active page.
void DrawActiveMark(QPainter& painter, const QRectF& rect);
/// The background of titles and tabs, which is stretched to their size.
void DrawTitleGround(QPainter& painter, const QRectF& rect);

void DrawTradeSign(QPainter& painter, const QRectF& rect);
void DrawCloseSign(QPainter& painter, const QRectF& rect);
void DrawReshowSign(QPainter& painter, const QRectF& rect);
void DrawEraser(QPainter& painter, const QRectF& rect);
void DrawRefreshSign(QPainter& painter, const QRectF& rect);
void DrawSpeechBubble(QPainter& painter, const QRectF& rect);
void DrawSettingsSign(QPainter& painter, const QRectF& rect, bool lit);
/// A pen with its tip in the bottom left corner.
void DrawPen(QPainter& painter, const QRectF& rect);

}  // namespace controls::shapes
