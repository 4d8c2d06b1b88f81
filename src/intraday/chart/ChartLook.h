#pragma once

#include <QColor>
#include <QString>

namespace intraday {

/// Colours and fonts of the intraday chart. Settings and style files hold them under these names.
struct TDailyLook {
    QColor ColorBackground{0, 0, 0};
    QColor GridColor{150, 0, 0};        // grid, and lines between days
    QColor GridXColor{252, 252, 252};   // the reference price in the scale
    QColor borderColor{255, 255, 255};  // frames
    QColor timefontColor{255, 255, 0};
    QColor bottomYcolor{255, 255, 255};   // scales without a reference price
    QColor YanColor{255, 80, 80};         // above the reference price; bids
    QColor YinColor{0, 255, 0};           // below the reference price; asks
    QColor Buybigsellcolor{255, 0, 0};    // sticks of minutes with stronger buyers
    QColor Sellbigbuycolor{0, 255, 255};  // sticks of minutes with stronger sellers
    QColor SMouseColor{192, 192, 192};    // crosshair
    QColor FCaptionColor{252, 232, 61};
    QString GridXFont = QStringLiteral("MS Serif");
    QString GridYFont = QStringLiteral("MS Serif");
    QString CaptionFont = QStringLiteral("微软雅黑");
    int CaptionFontSize = 9;
    bool IscommonBackground = false;  // plain instead of a gradient behind the panes
    bool NewStyle = true;             // the look "2013风格"
    int axisright = 2;                // scales: 0 left, 1 right, 2 both
};

}  // namespace intraday
