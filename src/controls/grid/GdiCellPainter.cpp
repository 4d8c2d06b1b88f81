#include "controls/grid/CellPainters.h"
#include "controls/XGraphic.h"

namespace controls {

TGDIDraw::TGDIDraw(TXGraphic& graphic, const TGridDisplayOptions& options)
    : TPriceGridDraw(graphic, options, options.FixedFont.Font, options.PriceFont.Font) {}

bool TGDIDraw::DrawCell(const QRect& cell, const TCellInfo& info) {
    const QRect box = ContentBox(cell);
    bool fits = true;
    switch (info.Kind) {
        case TCellKind::Fixed:
            fits = DrawTwoLines(box, info) ||
                   DrawPlain(FixedFont(), box, info, info.Text, Options.FixedFont.Color);
            break;
        case TCellKind::Marked:
            fits = DrawMarked(box, info);
            break;
        case TCellKind::Data:
            fits = DrawValue(box, info);
            break;
    }
    return !fits && info.ReportTruncation;
}

bool TGDIDraw::DrawPlain(const TTextFont& font, const QRect& box, const TCellInfo& info, const QString& text,
                         const QColor& dotsColor) {
    const int width = font.Width(text);
    if (width > box.width()) return DrawDots(font, box, dotsColor);
    DrawText(font, AlignedLeft(box, width, info.Alignment), box, text, info.TextColor);
    return true;
}

bool TGDIDraw::DrawDots(const TTextFont& font, const QRect& box, const QColor& color) {
    const QString dots = font.CutToWidth(QStringLiteral("..."), box.width());
    DrawText(font, AlignedLeft(box, font.Width(dots), TCellAlignment::Centre), box, dots, color);
    return false;
}

bool TGDIDraw::DrawValue(QRect box, const TCellInfo& info) {
    const bool bold = info.FlashCount > 0;
    const TValueText parts = TakeApart(info.Text);
    DrawMark(box, parts, info.TextColor);
    const TSmallDigitsMetrics& digits = Digits(bold);
    if (!parts.IsSplit) return DrawPlain(*digits.Full, box, info, parts.Whole, info.TextColor);
    const int width = SplitWidth(digits, parts);
    if (width > box.width()) return DrawDots(*digits.Small, box, info.TextColor);
    DrawSplitNumber(digits, AlignedLeft(box, width, info.Alignment), box, parts, info.TextColor);
    return true;
}

bool TGDIDraw::DrawMarked(const QRect& box, const TCellInfo& info) {
    const TMarkedText parts = SplitMarkedText(info.Text);
    if (parts.Marked.isEmpty()) return DrawPlain(FixedFont(), box, info, parts.Whole(), info.TextColor);
    return DrawMarkedText(box, parts, info);
}

}  // namespace controls
