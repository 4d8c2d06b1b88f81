#pragma once

#include <QRectF>

#include <vector>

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

/// A deal made for practice, marked in the charts of its code at the bar of its time.
struct TSimTradeRecord {
    datacenter::TQuoteCode Code;
    quint32 Time = 0;
    double Price = 0;
    bool IsSell = false;
    bool IsMarked = false;  // a line shows its price
};
/// Of the whole program, until the user clears them.
inline std::vector<TSimTradeRecord>& SimTradeRecords() {
    static std::vector<TSimTradeRecord> records;
    return records;
}

}  // namespace kline
