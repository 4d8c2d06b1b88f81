#pragma once

#include "datacenter/CodeHandler.h"
#include "datacenter/QuotePrices.h"

/// Trading days, and the limits between bars.
namespace datacenter {

/// Goes back (1) or forward (-1) to the next trading day, unless `time` is in one already. Returns the start
/// of the day.
foundation::TSec1900 AdjustToTradingDay(const TProductTradeTime& times, foundation::TSec1900 time, int step);
/// Start of the trading day at `time` (market time; 0: now), or of the one before if there was no trading.
foundation::TSec1900 GetTradingDayStart(const TCodeHandler& codes, const TQuoteCode& code,
                                        foundation::TSec1900 time);

/// Whether both times belong to the same bar according to the calendar, without regard to sessions.
bool IsSameKLinePeriod(const TDataID& id, foundation::TSec1900 a, foundation::TSec1900 b);

struct TBarMatch {
    bool Same = false;
    foundation::TSec1900 Start = 0;  // start of the bar that contains `b`
};
/// Whether both times belong to the same bar. Bars within a day count the minutes of the sessions, without
/// the breaks.
TBarMatch IsSameKLineBar(const TCodeHandler& codes, const TDataID& id, foundation::TSec1900 a,
                         foundation::TSec1900 b);

/// One row of the statistics by price.
struct TPriceStatRow {
    qint32 Price = 0;
    qint64 Volume = 0;
    qint64 OpenInterestChange = 0;
    qint64 BidSide = 0;  // volume nearer the best bid; trades in the middle are divided
    qint64 AskSide = 0;
};
/// Adds a trade to the row of its price. The rows are sorted, the highest price first. `side`: 0 bid, 1 ask,
/// 2 in the middle.
void AddPriceStat(std::vector<TPriceStatRow>& rows, qint32 price, qint64 volume, qint64 openInterestChange,
                  int side);

}  // namespace datacenter
