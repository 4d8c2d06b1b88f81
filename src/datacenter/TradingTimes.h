#pragma once

#include "datacenter/CodeHandler.h"
#include "datacenter/QuotePrices.h"

/// Rules of trading days and of the limits between bars.
namespace datacenter {

bool IsTradeWeekday(const TProductTradeTime& times, foundation::TSec1900 time);
/// Steps back (1) or forward (-1) until the weekday is a trading day; result is a day start.
foundation::TSec1900 AdjustToTradingDay(const TProductTradeTime& times, foundation::TSec1900 time, int step);
/// Start of the day of `time` (market time; 0: the market's now), stepped back over days without trade.
foundation::TSec1900 GetTradingDayStart(const TCodeHandler& codes, const TQuoteCode& code,
                                        foundation::TSec1900 time);

/// Whether both times fall into one bar by the calendar alone.
bool IsSameKLinePeriod(const TDataID& id, foundation::TSec1900 a, foundation::TSec1900 b);

struct TBarMatch {
    bool Same = false;
    foundation::TSec1900 Start = 0;  // of the bar that `b` opens
};
/// The same with the market's sessions: minutes count through the breaks.
TBarMatch IsSameKLineBar(const TCodeHandler& codes, const TDataID& id, foundation::TSec1900 a,
                         foundation::TSec1900 b);

/// One row of the statistics by price.
struct TPriceStatRow {
    qint32 Price = 0;
    qint64 Volume = 0;
    qint64 OpenInterestChange = 0;
    qint64 BidSide = 0;  // traded nearer the best bid; trades in the middle are shared out
    qint64 AskSide = 0;
};
/// Rows stay in order, the highest price first. `side`: 0 bid, 1 ask, 2 in the middle.
void AddPriceStat(std::vector<TPriceStatRow>& rows, qint32 price, qint64 volume, qint64 openInterestChange,
                  int side);

}  // namespace datacenter
