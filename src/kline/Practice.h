#pragma once

#include <QString>

#include "datacenter/Records.h"

namespace kline {

/// Trading for practice on one chart, which stands still meanwhile. The user projects one more bar behind the
/// newest visible one.
struct TPractice {
    bool IsOn = false;
    bool EditingBar = false;      // its four handles are shown
    datacenter::TKLineBar Bar{};  // scaled prices; time 0: there is none
    int Position = 0;             // FirstBar when the editing started: the bar stands in that slot
};

/// With Ctrl, in the chart and in the window of the practice trading.
constexpr Qt::Key PracticeBuyKey = Qt::Key_B, PracticeSellKey = Qt::Key_S;

/// A deal made for practice, marked in the charts of its code at the bar of its time.
struct TSimTradeRecord {
    datacenter::TQuoteCode Code;
    quint32 Time = 0;
    double Price = 0;
    bool IsSell = false;
    bool IsMarked = false;  // a line shows its price
    QString Name = {};      // of the code
};
}  // namespace kline
