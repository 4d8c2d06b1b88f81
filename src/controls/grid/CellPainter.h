#pragma once

#include "controls/grid/CellInfo.h"
#include "controls/grid/GridDisplayOptions.h"
#include "controls/TextFont.h"

#include <QRect>

#include <memory>

namespace controls {

class TXGraphic;

/// The parts of a text in which a piece is marked by a character 1 on both sides.
struct TMarkedText {
    QString Before;
    QString Marked;  ///< empty if there are no such characters
    QString After;

    QString Whole() const { return Before + Marked + After; }
};
TMarkedText SplitMarkedText(const QString& text);

/// Draws and measures the cells of a price grid during one paint or measuring pass. Both use the same fonts
/// and margins, so that a column as wide as its widest measured cell cuts no text, even if that flashes in
/// bold.
class TPriceGridDraw {
public:
    virtual ~TPriceGridDraw() = default;

    /// Draws a cell whose background is already filled. True if the text didn't fit and the grid wants to
    /// know that.
    virtual bool DrawCell(const QRect& cell, const TCellInfo& info) = 0;
    /// The size that the cell needs, including margins.
    QSize MeasureCell(const TCellInfo& info) const;

protected:
    /// `fixedFont` and `priceFont` are the options' fonts as this painter draws them.
    TPriceGridDraw(TXGraphic& graphic, const TGridDisplayOptions& options, const QFont& fixedFont,
                   const QFont& priceFont);

    /// A font and the smaller one for its decimals.
    struct TSmallDigitsMetrics {
        std::shared_ptr<const TTextFont> Full;
        std::shared_ptr<const TTextFont> Small;
        int AscentDelta = 2;  ///< how much smaller the ascent of the small font is, at least 2
    };
    static TSmallDigitsMetrics DigitsOf(const QFont& font);

    /// The parts of a value's text: an up or down mark that is drawn separately, and the decimals if they are
    /// drawn small. The decimal point is not drawn then.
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
    /// Draws the two lines of a fixed cell, its text and the remark below, in a small font. False if there is
    /// no remark or no room for it.
    bool DrawTwoLines(const QRect& box, const TCellInfo& info) const;
    /// Draws the mark at the left edge of the box, which is reduced to the room for the number.
    void DrawMark(QRect& box, const TValueText& text, const QColor& color) const;
    /// Draws the text of a marked cell in its two colours. False if it didn't fit, so that "…" replaced its
    /// end.
    bool DrawMarkedText(const QRect& box, const TMarkedText& text, const TCellInfo& info) const;
    /// Draws a number and its small decimals beside each other, from x on.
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

/// Where a text of this width begins in the box.
int AlignedLeft(const QRect& box, int width, TCellAlignment alignment);

/// Creates a cell painter. Index 0, "DrawByGDI": a text that doesn't fit becomes "...". Index 1,
/// "DrawByGDI+": it is shortened, and may get a warning colour behind it. Graphic and options must outlive
/// the painter.
std::unique_ptr<TPriceGridDraw> MakePriceGridDraw(int index, TXGraphic& graphic,
                                                  const TGridDisplayOptions& options);

/// Whether the text is a number, apart from an up or down mark before it.
bool IsNumericText(QStringView text);

}  // namespace controls
