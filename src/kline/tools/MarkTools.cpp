#include "controls/TextFont.h"
#include "controls/XGraphic.h"
#include "foundation/Texts.h"
#include "kline/tools/ToolKinds.h"

namespace kline {

namespace {

constexpr QSizeF EmptyCallout{100, 60};  // while there is no text yet

bool Arrow(const TToolView& view, TFigure& figure, const QColor& color, bool up) {
    const QPointF tip = view.P2;
    if (!controls::PointInRect(tip, view.Plot())) return false;
    const auto at = [&](double x, double y) { return tip + QPointF(x, up ? y : 15 - y); };
    figure.Strokes.push_back(
        {{at(0, 0), at(7, 8), at(3, 8), at(3, 15), at(-3, 15), at(-3, 8), at(-7, 8), at(0, 0)},
         false,
         color,
         true});
    figure.Box = QRectF(tip.x() - 7, tip.y(), 14, 16);
    return true;
}

/// The outline of the box with a pointer that leads to the tip.
std::vector<QPointF> BoxWithPointer(const QRectF& box, const QPointF& tip) {
    const auto across = [&](double x) { return std::clamp(x, box.left(), box.right()); };
    const auto down = [&](double y) { return std::min(y, box.bottom()); };
    const bool atRight = box.left() < tip.x() - box.width() / 2;
    const double near = across(atRight ? box.right() - 35 : box.left() + 10),
                 far = across(atRight ? box.right() - 20 : box.left() + 25);
    const bool above = tip.y() <= box.top(), below = tip.y() >= box.bottom();
    const bool left = !above && !below && tip.x() < box.left(), right = !above && !below && !left;

    std::vector<QPointF> outline{box.topLeft()};
    const auto add = [&](std::initializer_list<QPointF> points) {
        outline.insert(outline.end(), points.begin(), points.end());
    };
    if (above) add({{near, box.top()}, tip, {far, box.top()}});
    add({box.topRight()});
    if (right) add({{box.right(), down(box.top() + 10)}, tip, {box.right(), down(box.top() + 20)}});
    add({box.bottomRight()});
    if (below) add({{far, box.bottom()}, tip, {near, box.bottom()}});
    add({box.bottomLeft()});
    if (left) add({{box.left(), down(box.top() + 20)}, tip, {box.left(), down(box.top() + 10)}});
    add({box.topLeft()});
    return outline;
}

}  // namespace

bool UpArrow(const TToolView& view, TFigure& figure) {
    return Arrow(view, figure, QColor(180, 0, 0), true);
}

bool DownArrow(const TToolView& view, TFigure& figure) {
    return Arrow(view, figure, QColor(0, 128, 0), false);
}

bool Callout(const TToolView& view, TFigure& figure) {
    QSizeF size = EmptyCallout;
    figure.Lines = foundation::SplitListText(view.Item.Text);
    if (!figure.Lines.isEmpty()) {
        const auto font = controls::TTextFont::Get(view.TextFont());
        int widest = 0;
        for (const QString& line : figure.Lines)
            widest = std::max(widest, font->Width(line));
        size = QSizeF(std::max(widest + 10, 30), figure.Lines.size() * font->Height() + 6);
    } else if (view.IsStored) {
        return false;
    }
    figure.Box = QRectF(view.P2, size);
    if (!controls::PointInRect(view.P1, figure.Box))
        figure.Strokes.push_back({BoxWithPointer(figure.Box, view.P1), false, QColor(14, 98, 205)});
    return true;
}

}  // namespace kline
