#pragma once

#include <QRect>
#include <QString>

#include <functional>
#include <span>

#include "controls/Colors.h"

class QPainter;

/// Functions that draw the tabs of a tab set, which determines their places.
namespace controls {

/// One tab on screen.
struct TTabFace {
    int Index = 0;
    int Left = 0;
    int Width = 0;
    QString Caption;
    bool Selected = false;

    /// Whether this is the add tab, which shows a plus sign.
    bool IsAddTab() const { return Caption.contains(QLatin1String("**")); }
};

struct TTabSetLook {
    TColorFont Font;
    QColor BackgroundColor = systemcolor::ButtonFace;
    QColor SelectedColor = systemcolor::ButtonFace;
    QColor UnselectedColor = systemcolor::Window;
    QColor SelectedFontColor = Qt::blue;
    bool DitherBackground = true;
};

using TDrawTab = std::function<void(QPainter& canvas, const QRect& rect, int index, bool selected)>;

inline constexpr int TabEdgeWidth = 9;  // of a classic tab's slanted edge
inline constexpr int PictureTabOverlap = 17;

/// Draws tabs with slanted edges; `drawTab` draws their captions if it is set.
void PaintClassicTabs(QPainter& painter, const QSize& size, int tabHeight, const TTabSetLook& look,
                      std::span<const TTabFace> tabs, const TDrawTab& drawTab);

/// Draws tabs as pictures on a dark strip.
void PaintPictureTabs(QPainter& painter, const QSize& size, int tabHeight, const QFont& font,
                      std::span<const TTabFace> tabs);
/// The width of a picture tab whose caption is `textWidth` wide.
int PictureTabWidth(int textWidth);
/// The place of the plus sign within a picture add tab.
QRect PictureAddTabRect();

}  // namespace controls
