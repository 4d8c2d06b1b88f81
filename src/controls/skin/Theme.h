#pragma once

#include <QColor>
#include <QFont>
#include <QString>

class QApplication;
class QPainter;
class QRect;

/// The common look of all windows: colours, sizes, the user-interface font, and the style that draws the
/// standard widgets with them.
namespace controls {

/// Neutral greys, so that the red and green of prices are the only strong colours on the screen.
namespace theme {
inline constexpr QColor Ground{0, 0, 0};     // behind quotes and charts
inline constexpr QColor Window{32, 32, 32};  // dialogs, bars
inline constexpr QColor Raised{46, 46, 46};  // title bars, tab strips, menus
inline constexpr QColor Button{62, 62, 62};  // faces of buttons
inline constexpr QColor ButtonHot{78, 78, 78};
inline constexpr QColor Field{20, 20, 20};   // input fields
inline constexpr QColor Line{56, 56, 56};    // between areas
inline constexpr QColor Border{92, 92, 92};  // around fields and buttons
inline constexpr QColor Text{222, 222, 222};
inline constexpr QColor BrightText{255, 255, 255};
inline constexpr QColor DimText{140, 140, 140};  // disabled, secondary
inline constexpr QColor Accent{64, 132, 214};    // focus, selection, default button
inline constexpr QColor Danger{214, 60, 60};     // close button under the mouse
inline constexpr QColor ErrorText{240, 120, 110};
inline constexpr QColor Buy{255, 88, 88}, Sell{64, 200, 96};  // orders, deals and positions, bids and asks

/// The colour of a side, given by the word for it in a server's answer or a list.
inline QColor SideColor(const QString& side) {
    return side.contains(u'买') ? Buy : Sell;
}

inline constexpr int CaptionHeight = 32;  // title bar of a window
inline constexpr int CaptionButtonWidth = 40;
inline constexpr int Margin = 12;  // between a window's edge and its contents
inline constexpr int Spacing = 8;  // between controls
inline constexpr int ButtonHeight = 26;
inline constexpr int ScrollBarExtent = 12;
}  // namespace theme

/// Sets style, palette and font of the program, and Chinese texts for the standard widgets; once, before the
/// first window.
void ApplyTheme(QApplication& application);

/// The font of windows, menus and dialogs, `pointSizeDelta` points larger or smaller.
QFont UiFont(int pointSizeDelta = 0);

/// Draws a frame one pixel wide inside the rectangle, sharp at every device pixel ratio.
void DrawFrame(QPainter& painter, const QRect& rect, const QColor& color);

/// Draws the box of a check box: 13 pixels square, flat and white, with a black mark.
void DrawCheckIndicator(QPainter& painter, const QPoint& topLeft, Qt::CheckState state, bool enabled,
                        const QColor& frame);

}  // namespace controls
