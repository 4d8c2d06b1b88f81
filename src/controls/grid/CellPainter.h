#pragma once

#include "controls/grid/CellInfo.h"
#include "controls/grid/GridDisplayOptions.h"
#include "controls/TextFont.h"

#include <QRect>

#include <memory>

namespace controls {

class TXGraphic;

/// The parts of a text with a piece between two characters 1.
struct TMarkedText {
    QString Before;
    QString Marked;  ///< empty without two such characters
    QString After;

    QString Whole() const { return Before + Marked + After; }
};
TMarkedText SplitMarkedText(const QString& text);

/// Draws and measures the cells of a price grid during one paint or measuring pass. Both passes use the same
/// fonts and margins, so a column as wide as its widest measured cell cuts no text, flashing (bold) ones
/// included.
class TPriceGridDraw {
public:
    virtual ~TPriceGridDraw() = default;

    /// The cell's background is filled already. True when a text did not fit that the grid wants to know of.
    virtual bool DrawCell(const QRect& cell, const TCellInfo& info) = 0;
    /// Width and height that the cell needs, margins included.
    QSize MeasureCell(const TCellInfo& info) const;

protected:
    /// `fixedFont` and `priceFont` are the options' fonts as this painter draws them.
    TPriceGridDraw(TXGraphic& graphic, const TGridDisplayOptions& options, const QFont& fixedFont,
                   const QFont& priceFont);

    /// A font beside the smaller one of its decimals.
    struct TSmallDigitsMetrics {
        std::shared_ptr<const TTextFont> Full;
        std::shared_ptr<const TTextFont> Small;
        int AscentDelta = 2;  ///< how far the small ascent lies below the full one, at least 2
    };
    static TSmallDigitsMetrics DigitsOf(const QFont& font);

    /// A value text taken apart: an up or down mark that stands alone, and the decimals that are drawn small.
    /// The decimal point is not drawn.
    struct TValueText {
        QString Mark;
        QString Whole;
        QString Fraction;
        bool IsSplit = false;
    };
    TValueText TakeApart(const QString& text) const;

    QRect ContentBox(const QRect& cell) const;
    const TSmallDigitsMetrics& Digits(bool bold) const { return bold ? boldDigits_ : digits_; }
    const TTextFont& PriceFont(bool bold) const { return *Digits(bold).Full; }
    const TTextFont& FixedFont() const { return *fixedFont_; }

    void DrawText(const TTextFont& font, int x, const QRect& box, const QString& text,
                  const QColor& color) const;
    /// A fixed cell's text with the smaller one below it. False when there is none, or no room for them.
    bool DrawTwoLines(const QRect& box, const TCellInfo& info) const;
    /// The mark at the box's left edge; the box becomes what is left for the number.
    void DrawMark(QRect& box, const TValueText& text, const QColor& color) const;
    /// A marked cell's text in its two colours, with "…" in place of an end that has no room. False
    /// when it was cut.
    bool DrawMarkedText(const QRect& box, const TMarkedText& text, const TCellInfo& info) const;
    /// Two parts beside each other, from x on.
    void DrawSplitNumber(const TSmallDigitsMetrics& digits, int x, const QRect& box, const TValueText& text,
                         const QColor& color) const;
    int SplitWidth(const TSmallDigitsMetrics& digits, const TValueText& text) const;

    TXGraphic& Graphic;
    const TGridDisplayOptions& Options;

private:
    std::shared_ptr<const TTextFont> SmallFixedFont() const;
    int TwoLineHeight() const;

    std::shared_ptr<const TTextFont> fixedFont_;
    TSmallDigitsMetrics digits_;
    TSmallDigitsMetrics boldDigits_;
};

/// Where a text of a width starts in a box.
int AlignedLeft(const QRect& box, int width, TCellAlignment alignment);

/// Index 0: "DrawByGDI", a text that does not fit becomes "...". Index 1: "DrawByGDI+", a text that does not
/// fit is cut and may stand on a warning colour. Graphic and options must outlive the painter.
std::unique_ptr<TPriceGridDraw> MakePriceGridDraw(int index, TXGraphic& graphic,
                                                  const TGridDisplayOptions& options);

/// True for a number, an up or down mark before it left aside.
bool IsNumericText(QStringView text);

}  // namespace controls
