#pragma once

#include <QColor>
#include <QFont>
#include <QStringList>

namespace kline {

constexpr double SmallestFont = 1, LargestFont = 72;  // points; files may say anything

/// Font of a kind of labels; the family may be empty.
struct TLabelFont {
    QString Family;
    double Size = 9;  // points
    QColor Color;
};

/// Colours, fonts and drawing switches of one chart; the chart page reads them from its settings.
struct TChartLook {
    QColor BackColor{0, 0, 0};
    QColor RiseColor{240, 0, 0};
    QColor FallColor{0, 255, 255};
    QColor GridColor{150, 0, 0};          // grid, axes and their ticks
    QColor FrameColor{192, 192, 192};     // around all panes in the new style; crosshair
    QColor AxisTextColor{255, 255, 255};  // of the main code while two codes are shown
    QColor LowerColor{120, 170, 255};     // of the code that lies below: candles, scale and name
    QColor HighlightColor{255, 255, 0};   // of the line with the name that Kconst text str33 holds
    int OverlayAlpha = 140;               // opacity of its other lines

    QString ScaleFontName = QStringLiteral("MS Serif");
    QColor ValueColor{252, 252, 252};  // labels of the value axes
    QColor DateColor{252, 252, 252};   // labels of the date axis
    QString DateFontName = QStringLiteral("Arial");

    TLabelFont PeriodFont{{}, 9, {252, 252, 252}};                       // period in the title line
    TLabelFont IndicatorFont{{}, 9, {255, 255, 0}};                      // names of indicators there
    TLabelFont RangeFont{QStringLiteral("Tahoma"), 9, {192, 192, 192}};  // first and last date of the window
    TLabelFont TitleFont{{}, 9, {252, 232, 61}};                         // titles of panes

    bool NewStyle = false;
    bool NewStyleBG = false;          // with a gradient behind the panes
    bool ColourVariant = false;       // darker colours of the trading signals
    int SignalStyle = 1;              // 1 a band, 2 two lines, 3 all three lines as they are
    bool ShowLastValueMarks = false;  // diamonds at the axis for the newest visible values
    bool SnapCrosshair = false;       // the crosshair stands on the middle of its bar
    bool ShowBarEndTime = false;      // five-minute bars are dated at their end
    bool DaySplit = false;            // ticks where the current day begins
    bool AltSignalTexts = false;      // trading signals as single characters
    bool MirrorExtremes = false;      // prices of the highest and lowest bar on the other side of them
};

/// What the title line and the strips above the panes show.
struct TChartStrips {
    int TitleStyle = 1;  // 1: title line from the left, else from the right
    bool ShowIndicatorList = false;
    QStringList IndicatorListItems{QStringLiteral("+")};  // "+" adds one
    bool ShowDrawPictures = false;                        // buttons for callouts and eraser
    int IndicatorListItem = -1;                           // clicked last
    bool ShowPeriodStrip = false;                         // trading signals of all periods
    QStringList PeriodTexts;                              // of the period strip, shortest period first
    bool SelfCodeMark = false;                            // the page keeps a code of its own
    bool ShowCollapseHandle = false;                      // at the right edge, when there is a side panel
    bool ShortTitle = false;                              // the title line lies in a panel of its own

    int MaxPeriodIndex = 12;  // periods above it are shown grey

    bool ShowSignalBox = true;  // what the trading-system indicator knows of the newest visible bar
    int SignalBoxPlace = 1;     // 1 by itself, 2 top, 3 bottom
    int Countdown = -1;         // seconds to the end of the newest bar; -1: not shown
};

/// A font whose size follows the chart's height, within limits, rounded up to whole points.
inline QFont ScaledFont(const QString& family, double size, double smallest, double largest) {
    return QFont(family, int(std::ceil(std::clamp(size, smallest, largest))));
}

}  // namespace kline
