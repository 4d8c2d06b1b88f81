#pragma once

#include <QRect>
#include <QString>

#include <functional>
#include <span>

#include "controls/Colors.h"

class QPainter;

/// How a tab set draws its tabs; where they stand is the tab set's own business.
namespace controls {

/// One tab on screen.
struct TTabFace {
    int Index = 0;
    int Left = 0;
    int Width = 0;
    QString Caption;
    bool Selected = false;

    /// The add tab shows a plus sign.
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

/// Tabs with slanted edges; `drawTab` draws the captions when it is set.
void PaintClassicTabs(QPainter& painter, const QSize& size, int tabHeight, const TTabSetLook& look,
                      std::span<const TTabFace> tabs, const TDrawTab& drawTab);

/// Pictures on a dark strip.
void PaintPictureTabs(QPainter& painter, const QSize& size, int tabHeight, std::span<const TTabFace> tabs);
/// Width of a picture tab whose caption takes `textWidth`.
int PictureTabWidth(int textWidth);
/// Where the plus sign of a picture add tab lies within it.
QRect PictureAddTabRect();

}  // namespace controls
