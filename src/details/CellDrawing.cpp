#include "details/CellDrawing.h"

#include <QPainter>

#include "controls/XGraphic.h"

namespace details {

using controls::RoundPixel;

namespace {

constexpr int RightMargin = 3;

}  // namespace

std::shared_ptr<const controls::TTextFont> RowFont(const QString& family, int pointSize, bool bold) {
    QFont font(family, std::max(1, pointSize));
    font.setBold(bold);
    return controls::TTextFont::Get(font);
}

bool IsArrow(const QString& text) {
    return text.size() == 1 && QStringLiteral("→←↑↓").contains(text);
}

void DrawTrendArrow(QPainter& painter, int x, int y, const QColor& color, const QString& arrow) {
    static const QPolygon down({{5, 4}, {9, 4}, {9, 8}, {11, 8}, {7, 12}, {3, 8}, {5, 8}});
    static const QPolygon up({{7, 4}, {11, 8}, {9, 8}, {9, 12}, {5, 12}, {5, 8}, {3, 8}});
    static const QPolygon level({{7, 4}, {11, 8}, {7, 12}, {7, 10}, {3, 10}, {3, 6}, {7, 6}});
    const QPolygon* shape = arrow == u"↓" ? &down : arrow == u"↑" ? &up : arrow == u"→" ? &level : nullptr;
    if (!shape) return;
    painter.setPen(color);
    painter.setBrush(color);
    painter.drawPolygon(shape->translated(x, y));
}

void DrawAligned(QPainter& painter, const controls::TTextFont& font, double left, double width, int y,
                 TTableColumn::EAlign align, const QString& text, const QColor& color) {
    const int size = font.Width(text);
    const int x = align == TTableColumn::Left     ? RoundPixel(left)
                  : align == TTableColumn::Centre ? RoundPixel(left + (width - size) / 2)
                                                  : RoundPixel(left + width) - size - RightMargin;
    font.Draw(painter, x, y, text, color);
}

}  // namespace details
