#include "controls/tabs/TabSetLook.h"

#include <QPainter>

#include "controls/skin/Pictures.h"
#include "controls/skin/Theme.h"
#include "controls/TextFont.h"
#include "controls/XGraphic.h"

namespace controls {

namespace {

constexpr QColor WindowFrame{100, 100, 100};
constexpr int BaseTabWidth = 85;
constexpr int BaseTextWidth = 56;
constexpr int WidestText = 130;

enum class TEdge { SelectedLeft, UnselectedLeft, SelectedRight, UnselectedRight };

/// One slanted edge, `TabEdgeWidth` wide, with its left end at x.
void DrawEdge(QPainter& painter, TEdge edge, int x, int tabHeight, const TTabSetLook& look) {
    painter.save();
    painter.translate(x, 1);
    painter.setClipRect(0, 0, TabEdgeWidth, tabHeight);
    {
        TXGraphic graphic(painter);
        const auto fill = [&graphic](std::initializer_list<QPointF> points, const QColor& color) {
            graphic.SetPenColor(color);
            graphic.SetBrushColor(color);
            graphic.FillPolygon({points.begin(), points.end()});
            graphic.DrawPolygon({points.begin(), points.end()});
        };
        const auto line = [&graphic](std::initializer_list<QPointF> points, const QColor& color) {
            graphic.SetPenColor(color);
            graphic.DrawPolyline({points.begin(), points.end()});
        };
        const double b = tabHeight - 1;
        switch (edge) {
            case TEdge::SelectedLeft:
                fill({{3, 0}, {8, b}, {9, b}, {9, 0}}, look.SelectedColor);
                line({{0, 0}, {4, 0}}, systemcolor::ButtonShadow);
                line({{4, 1}, {9, b + 1}}, systemcolor::Window);
                if (!look.SoftTop) line({{0, 1}, {3, 1}}, WindowFrame);
                line({{3, 1}, {8, b}, {9, b}}, WindowFrame);
                break;
            case TEdge::UnselectedLeft:
                line({{0, 0}, {10, 0}}, systemcolor::ButtonShadow);
                fill({{3, 1}, {8, b}, {9, b}, {9, 1}}, look.UnselectedColor);
                line({{look.SoftTop ? 4.0 : 0.0, 1}, {10, 1}},
                     look.SoftTop ? look.BackgroundColor : WindowFrame);
                line({{3, 1}, {8, b}, {9, b}}, WindowFrame);
                break;
            case TEdge::SelectedRight:
                fill({{6, 1}, {2, b}, {0, b}, {0, 0}, {10, 0}}, look.SelectedColor);
                line({{10, 0}, {6, 0}, {6, 1}, {1, b}, {-1, b}}, systemcolor::ButtonShadow);
                if (!look.SoftTop) line({{9, 1}, {7, 1}}, WindowFrame);
                line({{7, 1}, {2, b}, {-1, b}}, WindowFrame);
                break;
            case TEdge::UnselectedRight:
                fill({{6, 1}, {1, b}, {0, b}, {0, 1}}, look.UnselectedColor);
                line({{-1, 0}, {10, 0}}, systemcolor::ButtonShadow);
                line({{0, 1}, {look.SoftTop ? 8.0 : 10.0, 1}},
                     look.SoftTop ? look.BackgroundColor : WindowFrame);
                line({{7, 1}, {2, b}, {-1, b}}, WindowFrame);
                break;
        }
    }
    painter.restore();
}

/// A red plus in the middle, larger than the font.
void DrawNewTabGlyph(TXGraphic& graphic, const QRect& rect, QFont font) {
    font.setPointSizeF(font.pointSizeF() + 2);
    font.setBold(true);
    const QString plus = QStringLiteral("+");
    const QSizeF size = graphic.MeasureText(font, plus).size();
    graphic.SetFontColor(Qt::red);
    graphic.TextOutAt(font, plus,
                      {(rect.left() + rect.right() + 1 - size.width()) / 2,
                       (rect.top() + rect.bottom() + 1 - size.height() - 2) / 2});
}

void DrawPictureCaption(TXGraphic& graphic, const TTabFace& tab, int tabHeight, const QFont& font) {
    QString caption = tab.Caption;
    if (TTextFont::Get(font)->Width(caption) > WidestText) {
        int end = 0;
        for (int characters = 0; characters < 8 && end < caption.size(); ++characters)
            end += caption[end].isHighSurrogate() ? 2 : 1;
        caption = caption.left(end) + QStringLiteral("..");
    }
    graphic.SetFontColor(Qt::white);
    graphic.DrawStringInRect(font, caption, QRectF(tab.Left, 1, tab.Width, tabHeight));
}

}  // namespace

void PaintClassicTabs(QPainter& painter, const QSize& size, int tabHeight, const TTabSetLook& look,
                      std::span<const TTabFace> tabs, const TDrawTab& drawTab) {
    painter.fillRect(QRect(QPoint(), size), look.BackgroundColor);
    if (look.DitherBackground) painter.fillRect(QRect(QPoint(), size), QBrush(Qt::white, Qt::Dense4Pattern));

    TXGraphic graphic(painter);
    graphic.SetTextAlignment(TXGraphic::TAlign::Centre);
    const auto line = [&graphic](double x1, double x2, double y, const QColor& color) {
        graphic.SetPenColor(color);
        graphic.DrawLine(x1, y, x2, y);
    };
    line(0, size.width() + 1, 0, systemcolor::ButtonShadow);
    if (!look.SoftTop) line(0, size.width() + 1, 2, WindowFrame);

    for (size_t i = 0; i < tabs.size(); ++i) {
        const TTabFace& tab = tabs[i];
        const int x = tab.Left;
        const int right = x + tab.Width;

        // Where two tabs meet, their edges share the place; the selected one lies on top.
        const auto edge = [&](TEdge kind, int left) { DrawEdge(painter, kind, left, tabHeight, look); };
        const int meeting = x - TabEdgeWidth;
        if (i > 0 && !tabs[i - 1].Selected && tab.Selected) edge(TEdge::UnselectedRight, meeting);
        edge(tab.Selected ? TEdge::SelectedLeft : TEdge::UnselectedLeft, meeting);
        if (i > 0 && !tab.Selected)
            edge(tabs[i - 1].Selected ? TEdge::SelectedRight : TEdge::UnselectedRight, meeting);

        const QRect face(x, 1, tab.Width, tabHeight - 1);
        painter.fillRect(face, tab.Selected ? look.SelectedColor : look.UnselectedColor);
        if (drawTab) {
            drawTab(painter, face, tab.Index, tab.Selected);
        } else if (tab.IsAddTab()) {
            DrawNewTabGlyph(graphic, face, look.Font.Font);
        } else {
            graphic.SetFontColor(tab.Selected ? look.SelectedFontColor : look.Font.Color);
            graphic.DrawStringInRect(look.Font.Font, tab.Caption, face.translated(0, 2));
        }
        if (i + 1 == tabs.size()) edge(tab.Selected ? TEdge::SelectedRight : TEdge::UnselectedRight, right);

        line(x, right, tabHeight, WindowFrame);
        if (tab.Selected) {
            line(x, right + 1, tabHeight - 1, systemcolor::ButtonShadow);
        } else {
            line(x, right, 2, look.SoftTop ? look.BackgroundColor : WindowFrame);
            line(x, right + 1, 1, systemcolor::ButtonShadow);
        }
    }
}

void PaintPictureTabs(QPainter& painter, const QSize& size, int tabHeight, std::span<const TTabFace> tabs) {
    TXGraphic graphic(painter);
    graphic.SetGdiPlus(true);
    graphic.FillRect(QRectF(0, 0, size.width(), 1), theme::Line);
    graphic.FillRect(QRectF(0, 1, size.width(), size.height()), theme::Raised);
    graphic.SetTextAlignment(TXGraphic::TAlign::Centre);
    graphic.SetLineAlignment(TXGraphic::TAlign::Centre);
    const QFont font = UiFont();

    // From the right: tabs further left lie on top, the selected one on all.
    const TTabFace* selected = nullptr;
    for (auto tab = tabs.rbegin(); tab != tabs.rend(); ++tab) {
        if (tab->IsAddTab()) {
            DrawPicture(painter, TPicture::Addtab, PictureAddTabRect().translated(tab->Left, 0));
        } else if (tab->Selected) {
            selected = &*tab;
        } else {
            DrawPicture(painter, TPicture::Unselecttab, QRectF(tab->Left, 2, tab->Width, tabHeight));
            DrawPictureCaption(graphic, *tab, tabHeight, font);
        }
    }
    if (!selected) return;
    DrawPicture(painter, TPicture::Unselecttab, QRectF(selected->Left, 2, selected->Width, tabHeight));
    DrawPicture(painter, TPicture::Selectedtab, QRectF(selected->Left, 0, selected->Width, tabHeight));
    DrawPictureCaption(graphic, *selected, tabHeight, font);
}

int PictureTabWidth(int textWidth) {
    return BaseTabWidth + qBound(0, textWidth - BaseTextWidth, WidestText - BaseTextWidth);
}

QRect PictureAddTabRect() {
    return {QPoint(18, 2), PictureSize(TPicture::Addtab)};
}

}  // namespace controls
