#pragma once

#include "controls/grid/CellPainter.h"

/// The two cell painters. Grids get theirs from `MakePriceGridDraw`.
namespace controls {

/// Draws plain texts. One that doesn't fit becomes "...".
class TGDIDraw : public TPriceGridDraw {
public:
    TGDIDraw(TXGraphic& graphic, const TGridDisplayOptions& options);

    bool DrawCell(const QRect& cell, const TCellInfo& info) override;

private:
    // These return whether the text fitted.
    bool DrawValue(QRect box, const TCellInfo& info);
    bool DrawMarked(const QRect& box, const TCellInfo& info);
    bool DrawPlain(const TTextFont& font, const QRect& box, const TCellInfo& info, const QString& text,
                   const QColor& dotsColor);
    bool DrawDots(const TTextFont& font, const QRect& box, const QColor& color);
};

/// Numbers with small decimals are always right-aligned. In a text that doesn't fit, "…" replaces the end,
/// the middle or the beginning: a price that only lost its first digit would be read as another price.
class TGDIPlusDraw : public TPriceGridDraw {
public:
    TGDIPlusDraw(TXGraphic& graphic, const TGridDisplayOptions& options);

    bool DrawCell(const QRect& cell, const TCellInfo& info) override;

private:
    bool DrawValue(QRect box, const TCellInfo& info);
    bool DrawMarked(const QRect& box, const TCellInfo& info);
    void DrawInBox(const TTextFont& font, const QRect& box, const TCellInfo& info, const QString& text);
    void DrawEnd(const TTextFont& font, const QRect& box, const QString& text, const QColor& color);
};

}  // namespace controls
