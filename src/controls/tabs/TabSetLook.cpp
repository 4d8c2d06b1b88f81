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

/// The outline of a tab, from its upper left to its upper right corner. The tab hangs from the line above;
/// its slanted edges are outside the room for the text.
QPolygonF ClassicOutline(const TTabFace& tab, int tabHeight) {
    constexpr double slant = TabEdgeWidth - 2;
    const double bottom = tabHeight - 0.5;
    const double right = tab.Left + tab.Width;
    return {{{tab.Left - slant - 0.5, 0.5},
             {tab.Left - 0.5, bottom},
             {right + 0.5, bottom},
             {right + slant + 0.5, 0.5}}};
}

/// Draws a red plus in the middle, larger than the font.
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

    painter.fillRect(0, 0, size.width(), 1, WindowFrame);

    const auto draw = [&](const TTabFace& tab) {
        const QPolygonF outline = ClassicOutline(tab, tabHeight);
        const QColor color = tab.Selected ? look.SelectedColor : look.UnselectedColor;
        painter.save();
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(color);
        painter.drawPolygon(outline);
        painter.setPen(WindowFrame);
        painter.drawPolyline(outline);
        painter.restore();
        // The selected tab belongs to the page above, so there is no line between them.
        if (tab.Selected)
            painter.fillRect(
                QRectF(outline.first().x() + 1, 0, outline.last().x() - outline.first().x() - 2, 1), color);

        const QRect face(tab.Left, 1, tab.Width, tabHeight - 1);
        if (drawTab) return drawTab(painter, face, tab.Index, tab.Selected);
        TXGraphic graphic(painter);
        graphic.SetTextAlignment(TXGraphic::TAlign::Centre);
        if (tab.IsAddTab()) return DrawNewTabGlyph(graphic, face, look.Font.Font);
        graphic.SetFontColor(tab.Selected ? look.SelectedFontColor : look.Font.Color);
        graphic.DrawStringInRect(look.Font.Font, tab.Caption, face);
    };
    // Tabs further left are in front, the selected one in front of all.
    for (auto tab = tabs.rbegin(); tab != tabs.rend(); ++tab)
        if (!tab->Selected) draw(*tab);
    for (const TTabFace& tab : tabs)
        if (tab.Selected) draw(tab);
}

void PaintPictureTabs(QPainter& painter, const QSize& size, int tabHeight, const QFont& font,
                      std::span<const TTabFace> tabs) {
    TXGraphic graphic(painter);
    graphic.SetGdiPlus(true);
    graphic.FillRect(QRectF(0, 0, size.width(), 1), theme::Line);
    graphic.FillRect(QRectF(0, 1, size.width(), size.height()), theme::Raised);
    graphic.SetTextAlignment(TXGraphic::TAlign::Centre);
    graphic.SetLineAlignment(TXGraphic::TAlign::Centre);

    // Tabs further left are in front, the selected one in front of all, so this begins at the right.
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
