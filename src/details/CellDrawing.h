#pragma once

#include "controls/TextFont.h"
#include "details/TableRows.h"

class QPainter;

namespace details {

/// Text sizes, at least 1 point, in the family that the look names.
std::shared_ptr<const controls::TTextFont> RowFont(const QString& family, int pointSize, bool bold);

bool IsArrow(const QString& text);
/// A filled arrow 15 pixels wide; nothing for any other text.
void DrawTrendArrow(QPainter& painter, int x, int y, const QColor& color, const QString& arrow);

/// A text in a column's place: `left` and `width` are those of the scaled column.
void DrawAligned(QPainter& painter, const controls::TTextFont& font, double left, double width, int y,
                 TTableColumn::EAlign align, const QString& text, const QColor& color);

}  // namespace details
