#include "controls/grid/CellPainter.h"

#include "controls/grid/CellPainters.h"
#include "controls/XGraphic.h"

#include <QFontInfo>

#include <algorithm>
#include <cmath>
#include <tuple>

namespace controls {

namespace {

constexpr int LineOverlap = 3;  // of the two lines in a fixed cell

bool StartsWithMark(QStringView text) {
    return text.startsWith(u'▲') || text.startsWith(u'▼');
}

/// Returns the font for small decimals. The difference is about the square root of the text's height.
QFont Shrunk(const TTextFont& font) {
    const int step = 2 * std::max(1, int(std::sqrt(font.Height())) / 2);
    QFont small = font.Font();
    small.setPixelSize(std::max(1, QFontInfo(small).pixelSize() - step));
    return small;
}

}  // namespace

bool IsNumericText(QStringView text) {
    if (StartsWithMark(text)) text = text.mid(1);
    bool isNumber = false;
    std::ignore = text.toDouble(&isNumber);
    return isNumber;
}

TMarkedText SplitMarkedText(const QString& text) {
    constexpr QChar marker(1);
    const qsizetype first = text.indexOf(marker);
    const qsizetype second = first < 0 ? -1 : text.indexOf(marker, first + 1);
    if (second < 0) return {text, {}, {}};
    return {text.left(first), text.mid(first + 1, second - first - 1), text.mid(second + 1)};
}

int AlignedLeft(const QRect& box, int width, TCellAlignment alignment) {
    switch (alignment) {
        case TCellAlignment::Centre:
            return box.left() + (box.width() - width) / 2;
        case TCellAlignment::Right:
            return box.left() + box.width() - width;
        default:
            return box.left();
    }
}

std::unique_ptr<TPriceGridDraw> MakePriceGridDraw(int index, TXGraphic& graphic,
                                                  const TGridDisplayOptions& options) {
    if (index == 1) return std::make_unique<TGDIPlusDraw>(graphic, options);
    return std::make_unique<TGDIDraw>(graphic, options);
}

TPriceGridDraw::TSmallDigitsMetrics TPriceGridDraw::DigitsOf(const QFont& font) {
    static QHash<QFont, TSmallDigitsMetrics> known;
    const auto found = known.constFind(font);
    if (found != known.cend()) return *found;
    if (known.size() > 64) known.clear();
    TSmallDigitsMetrics digits;
    digits.Full = TTextFont::Get(font);
    digits.Small = TTextFont::Get(Shrunk(*digits.Full));
    digits.AscentDelta = std::max(2, digits.Full->Ascent() - digits.Small->Ascent());
    return *known.insert(font, digits);
}

TPriceGridDraw::TPriceGridDraw(TXGraphic& graphic, const TGridDisplayOptions& options, const QFont& fixedFont,
                               const QFont& priceFont)
    : Graphic(graphic),
      Options(options),
      fixedFont_(TTextFont::Get(fixedFont)),
      digits_(DigitsOf(priceFont)) {
    QFont bold = priceFont;
    bold.setBold(true);
    boldDigits_ = DigitsOf(bold);
}

TPriceGridDraw::TValueText TPriceGridDraw::TakeApart(const QString& text) const {
    TValueText parts;
    parts.Whole = text;
    if (Options.UpDownPriceShowType == 1 && StartsWithMark(text)) {
        parts.Mark = text.left(1);
        parts.Whole = text.mid(1);
    }
    if (!Options.DecimalNeedUnderLine) return parts;
    const qsizetype point = parts.Whole.indexOf(u'.');
    if (point <= 0 || !IsNumericText(parts.Whole)) return parts;
    parts.Fraction = parts.Whole.mid(point + 1);
    parts.Whole.truncate(point);
    parts.IsSplit = true;
    return parts;
}

QRect TPriceGridDraw::ContentBox(const QRect& cell) const {
    const TCellMargin& m = Options.CellMargin;
    return cell.adjusted(m.Left, m.Top, -m.Right, -m.Bottom);
}

QSize TPriceGridDraw::MeasureCell(const TCellInfo& info) const {
    QSize size;
    if (info.Kind == TCellKind::Fixed) {
        const int height = info.SubText.isEmpty() ? 0 : TwoLineHeight();
        size = {FixedFont().Width(info.Text), std::max(FixedFont().Height(), height)};
    } else {
        // Measured in bold, the widest case, so that the cell still fits when it flashes later.
        const TValueText parts = TakeApart(info.Text);
        const QString text = info.Kind == TCellKind::Marked ? SplitMarkedText(info.Text).Whole() : info.Text;
        size = {parts.IsSplit ? PriceFont(true).Width(parts.Mark) + SplitWidth(Digits(true), parts)
                              : PriceFont(true).Width(text),
                PriceFont(true).Height()};
    }
    const TCellMargin& m = Options.CellMargin;
    if (Options.UpDownPriceShowType == 1 && StartsWithMark(info.Text)) size.rwidth() += m.SignAdjustment;
    return size + QSize(m.Left + m.Right + m.BlankWidth, m.Top + m.Bottom);
}

int TPriceGridDraw::SplitWidth(const TSmallDigitsMetrics& digits, const TValueText& text) const {
    return digits.Full->Width(text.Whole) + digits.Small->Width(text.Fraction);
}

void TPriceGridDraw::DrawText(const TTextFont& font, int x, const QRect& box, const QString& text,
                              const QColor& color) const {
    Graphic.TextOutAt(font, text, QPointF(x, box.top() + (box.height() - font.Height()) / 2), color);
}

std::shared_ptr<const TTextFont> TPriceGridDraw::SmallFixedFont() const {
    constexpr double scale = 0.7;
    QFont small = FixedFont().Font();
    small.setPointSize(RoundPixel(small.pointSizeF() * scale));
    return TTextFont::Get(small);
}

int TPriceGridDraw::TwoLineHeight() const {
    return 2 * SmallFixedFont()->Height() - LineOverlap;
}

bool TPriceGridDraw::DrawTwoLines(const QRect& box, const TCellInfo& info) const {
    if (info.SubText.isEmpty()) return false;
    const int width = FixedFont().Width(info.Text);
    if (width > box.width()) return false;
    const int x = AlignedLeft(box, width, info.Alignment);
    const int y = box.top() + (box.height() - TwoLineHeight()) / 2;
    const auto font = SmallFixedFont();
    Graphic.TextOutAt(*font, info.Text, QPointF(x, y), info.TextColor);
    Graphic.TextOutAt(*font, info.SubText, QPointF(x, y + font->Height() - LineOverlap), Qt::gray);
    return true;
}

void TPriceGridDraw::DrawMark(QRect& box, const TValueText& text, const QColor& color) const {
    if (text.Mark.isEmpty()) return;
    DrawText(PriceFont(false), box.left(), box, text.Mark, color);
    box.setLeft(box.left() + PriceFont(false).Width(text.Mark) + Options.CellMargin.SignAdjustment);
}

bool TPriceGridDraw::DrawMarkedText(const QRect& box, const TMarkedText& text, const TCellInfo& info) const {
    const TTextFont& font = PriceFont(false);
    const QString whole = text.Whole();
    const QString shown = font.Elided(whole, box.width(), Qt::ElideRight);
    int x = AlignedLeft(box, font.Width(shown), info.Alignment);
    const auto draw = [&](const QString& part, const QColor& color) {
        DrawText(font, x, box, part, color);
        x += font.Width(part);
    };
    draw(shown.left(text.Before.size()), info.TextColor);
    draw(shown.mid(text.Before.size(), text.Marked.size()), info.SecondColor);
    draw(shown.mid(text.Before.size() + text.Marked.size()), info.TextColor);
    return shown == whole;
}

void TPriceGridDraw::DrawSplitNumber(const TSmallDigitsMetrics& digits, int x, const QRect& box,
                                     const TValueText& text, const QColor& color) const {
    DrawText(*digits.Full, x, box, text.Whole, color);
    x += digits.Full->Width(text.Whole);
    const int top = box.top() + (box.height() - digits.Full->Height()) / 2 + digits.Full->Ascent() -
                    digits.Small->Ascent() - digits.AscentDelta;
    Graphic.TextOutAt(*digits.Small, text.Fraction, QPointF(x, top), color);
    const int bar = top + digits.Small->Ascent() + (digits.AscentDelta + 1) / 2;
    Graphic.FillRect(QRectF(x, bar, digits.Small->Width(text.Fraction), digits.AscentDelta / 2), color);
}

}  // namespace controls
