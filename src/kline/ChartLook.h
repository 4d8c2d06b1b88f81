#pragma once

#include <QColor>
#include <QFont>
#include <QStringList>

namespace kline {

constexpr double SmallestFont = 1, LargestFont = 72;  // points; limits for sizes from settings files

/// Font of one kind of labels. An empty family means the default one.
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
    QColor FrameColor{192, 192, 192};     // crosshair, and frame around all panes in the new style
    QColor AxisTextColor{255, 255, 255};  // value axis of the upper one of two compared codes
    QColor LowerColor{120, 170, 255};     // candles, axis and name of the lower one
    QColor HighlightColor{255, 255, 0};   // line with the name in the Kconst text str33
    int OverlayAlpha = 140;               // opacity of the lower code's lines, 0 to 255

    QString ScaleFontName = QStringLiteral("MS Serif");
    QColor ValueColor{252, 252, 252};  // labels of the value axes
    QColor DateColor{252, 252, 252};   // labels of the date axis
    QString DateFontName = QStringLiteral("Arial");

    TLabelFont PeriodFont{{}, 9, {252, 252, 252}};                       // period in the title line
    TLabelFont IndicatorFont{{}, 9, {255, 255, 0}};                      // indicators in the title line
    TLabelFont RangeFont{QStringLiteral("Tahoma"), 9, {192, 192, 192}};  // first and last visible date
    TLabelFont TitleFont{{}, 9, {252, 232, 61}};                         // titles of panes

    bool NewStyle = false;
    bool NewStyleBG = false;          // with a gradient behind the panes
    bool ColourVariant = false;       // darker colours of the trading signals
    int SignalStyle = 1;              // of the trading signals: 1 a band, 2 two lines, 3 three lines
    bool ShowLastValueMarks = false;  // diamonds at the axis for the newest visible values
    bool SnapCrosshair = false;       // the crosshair is centred on its bar
    bool ShowBarEndTime = false;      // five-minute bars have the time of their end
    bool DaySplit = false;            // a mark where the current day begins
    bool AltSignalTexts = false;      // trading signals as single characters
    bool MirrorExtremes = false;      // labels of the highest and lowest price change sides
};

/// What the title line and the strips above the panes show.
struct TChartStrips {
    int TitleStyle = 1;  // 1: title line from the left, else from the right
    bool ShowIndicatorList = false;
    QStringList IndicatorListItems{QStringLiteral("+")};  // "+" lets the user add one
    bool ShowDrawPictures = false;                        // buttons for callouts and eraser
    int IndicatorListItem = -1;                           // clicked last
    bool ShowPeriodStrip = false;                         // trading signals of all periods
    QStringList PeriodTexts;                              // of the period strip, shortest period first
    bool SelfCodeMark = false;                            // the page keeps a code of its own
    bool ShowCollapseHandle = false;                      // at the right edge, to enlarge the chart
    bool ShortTitle = false;                              // title line without dates, in a box

    int MaxPeriodIndex = 12;  // periods above it are shown grey

    bool ShowSignalBox = true;  // state of the trading-system indicator at the newest visible bar
    int SignalBoxPlace = 1;     // 1 automatic, 2 top, 3 bottom
    int Countdown = -1;         // seconds to the end of the newest bar; -1: not shown
};

/// A font whose size follows the chart's height, within limits, rounded up to whole points.
inline QFont ScaledFont(const QString& family, double size, double smallest, double largest) {
    return QFont(family, int(std::ceil(std::clamp(size, smallest, largest))));
}

}  // namespace kline
