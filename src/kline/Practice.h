#pragma once

#include <QString>

#include "datacenter/Records.h"

namespace kline {

/// State of practice trading on one chart. Meanwhile the chart ignores live bars, and the user can project
/// bars of his own after the newest visible one.
struct TPractice {
    bool IsOn = false;
    bool EditingBar = false;      // the projected bar is being edited, and has handles
    datacenter::TKLineBar Bar{};  // the projected bar, with scaled prices; time 0: none
    int Position = 0;             // number of the projected bar: `FirstBar` when editing began
};

/// Keys for practice deals, together with Ctrl, in the chart and in the practice window.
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
