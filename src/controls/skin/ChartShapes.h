#pragma once

class QPainter;
class QRectF;

/// The artwork of the pictures on chart and detail pages, as shapes that fill the rectangle they are given.
namespace controls::shapes {

/// Top left corner of a page; lit while the page keeps a code of its own.
void DrawOwnCodeCorner(QPainter& painter, const QRectF& rect, bool lit);
/// At the top edge of the active page.
void DrawActiveMark(QPainter& painter, const QRectF& rect);
/// The ground of titles and tabs, stretched over them.
void DrawTitleGround(QPainter& painter, const QRectF& rect);

void DrawTradeSign(QPainter& painter, const QRectF& rect);
void DrawCloseSign(QPainter& painter, const QRectF& rect);
void DrawReshowSign(QPainter& painter, const QRectF& rect);
void DrawEraser(QPainter& painter, const QRectF& rect);
void DrawRefreshSign(QPainter& painter, const QRectF& rect);
void DrawSpeechBubble(QPainter& painter, const QRectF& rect);
void DrawSettingsSign(QPainter& painter, const QRectF& rect, bool lit);
/// Its tip is the bottom left corner.
void DrawPen(QPainter& painter, const QRectF& rect);

}  // namespace controls::shapes
