#pragma once

#include "controls/TextFont.h"
#include "details/TableRows.h"

class QPainter;

namespace details {

/// A font of this family, at least 1 point large.
std::shared_ptr<const controls::TTextFont> RowFont(const QString& family, int pointSize, bool bold);

bool IsArrow(const QString& text);
/// Draws a filled arrow, 15 pixels wide; nothing for other texts.
void DrawTrendArrow(QPainter& painter, int x, int y, const QColor& color, const QString& arrow);

/// Draws a text in its column, whose `left` and `width` are scaled to the table.
void DrawAligned(QPainter& painter, const controls::TTextFont& font, double left, double width, int y,
                 TTableColumn::EAlign align, const QString& text, const QColor& color);

}  // namespace details
