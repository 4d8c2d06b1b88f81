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

/// When the change happened, in its market's time. Notices carry only the time of day of this computer's
/// clock.
foundation::TSec1900 GetNoticeTime(const TCodeHandler& codes, const TDailyHQ& notice);

/// Whether both times fall into one bar by the calendar alone.
bool IsSameKLinePeriod(const TDataID& id, foundation::TSec1900 a, foundation::TSec1900 b);

struct TBarMatch {
    bool Same = false;
    foundation::TSec1900 Start = 0;  // of the bar that `b` opens
};
/// The same with the market's sessions: minutes count through the breaks.
TBarMatch IsSameKLineBar(const TCodeHandler& codes, const TDataID& id, foundation::TSec1900 a,
                         foundation::TSec1900 b);

/// Takes a notice into the last bar or opens a new one.
void UpdateLastKLineBar(const TCodeHandler& codes, const TQuotePrices& prices, std::vector<TKLineBar>& bars,
                        const TDataID& id, const TDailyHQ& notice, qint32& previousAmount);

/// One row of the statistics by price.
struct TPriceStatRow {
    qint32 Price = 0;
    qint32 Volume = 0;
    qint32 OpenInterestChange = 0;
    qint32 Share = 0;
};
void AddPriceStat(std::vector<TPriceStatRow>& rows, qint32 price, qint32 volume, qint32 openInterestChange,
                  int side);

}  // namespace datacenter
