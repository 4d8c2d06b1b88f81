#include "controls/grid/CellPainters.h"
#include "controls/XGraphic.h"

namespace controls {

namespace {

constexpr int WarningAlpha = 88;

QFont Fitted(QFont font, const TGridDisplayOptions& options) {
    font.setHintingPreference(options.GDIAntiAliasEnabled ? QFont::PreferVerticalHinting
                                                          : QFont::PreferNoHinting);
    return font;
}

/// Titles are never bold or italic in this painter.
QFont Regular(QFont font) {
    font.setBold(false);
    font.setItalic(false);
    font.setUnderline(false);
    font.setStrikeOut(false);
    return font;
}

}  // namespace

TGDIPlusDraw::TGDIPlusDraw(TXGraphic& graphic, const TGridDisplayOptions& options)
    : TPriceGridDraw(graphic, options, Fitted(Regular(options.FixedFont.Font), options),
                     Fitted(options.PriceFont.Font, options)) {}

bool TGDIPlusDraw::DrawCell(const QRect& cell, const TCellInfo& info) {
    const QRect box = ContentBox(cell);
    switch (info.Kind) {
        case TCellKind::Fixed:
            if (!DrawTwoLines(box, info)) DrawInBox(FixedFont(), box, info, info.Text);
            return false;
        case TCellKind::Marked:
            return !DrawMarked(box, info) && info.ReportTruncation;
        default:
            return !DrawValue(box, info) && info.ReportTruncation;
    }
}

void TGDIPlusDraw::DrawInBox(const TTextFont& font, const QRect& box, const TCellInfo& info,
                             const QString& text) {
    // A shortened number keeps its end, a name or title its beginning.
    const bool isNumber = info.Kind != TCellKind::Fixed && info.Alignment == TCellAlignment::Right;
    const Qt::TextElideMode end = isNumber ? Qt::ElideLeft : Qt::ElideRight;
    const QString shown = font.Elided(text, box.width(), Options.DrawClipMode == 1 ? Qt::ElideMiddle : end);
    DrawText(font, AlignedLeft(box, font.Width(shown), info.Alignment), box, shown, info.TextColor);
}

bool TGDIPlusDraw::DrawValue(QRect box, const TCellInfo& info) {
    const TSmallDigitsMetrics& digits = Digits(info.FlashCount > 0);
    const TValueText parts = TakeApart(info.Text);
    DrawMark(box, parts, info.TextColor);
    const int width = parts.IsSplit ? SplitWidth(digits, parts) : digits.Full->Width(parts.Whole);
    const bool fits = width <= box.width();
    if (fits && parts.IsSplit) {
        DrawSplitNumber(digits, AlignedLeft(box, width, TCellAlignment::Right), box, parts, info.TextColor);
        return true;
    }
    const QString text = parts.IsSplit ? parts.Whole + u'.' + parts.Fraction : parts.Whole;
    if (fits || parts.IsSplit == (Options.DrawClipMode == 1)) {
        DrawInBox(*digits.Full, box, info, text);
    } else {
        DrawEnd(*digits.Full, box, text, info.TextColor);
    }
    return fits;
}

void TGDIPlusDraw::DrawEnd(const TTextFont& font, const QRect& box, const QString& text,
                           const QColor& color) {
    if (Options.ShowWarningOnNeedResize) {
        QColor warning = Options.GridWarningOnNeedResizeColor;
        warning.setAlpha(WarningAlpha);
        Graphic.FillRect(box, warning);
    }
    const QString shown = font.Elided(text, box.width(), Qt::ElideLeft);
    DrawText(font, AlignedLeft(box, font.Width(shown), TCellAlignment::Right), box, shown, color);
}

bool TGDIPlusDraw::DrawMarked(const QRect& box, const TCellInfo& info) {
    const TMarkedText parts = SplitMarkedText(info.Text);
    if (!parts.Marked.isEmpty()) return DrawMarkedText(box, parts, info);
    DrawInBox(FixedFont(), box, info, parts.Whole());
    return FixedFont().Width(parts.Whole()) <= box.width();
}

}  // namespace controls
