#pragma once

#include <vector>

#include "datacenter/Records.h"
#include "foundation/Times.h"

namespace datacenter {

class TCodeHandler;

/// One trading session, in minutes since the start of its day. If it runs over midnight, its end is above
/// 1440.
struct TSessionSpan {
    int Start = 0;
    int Stop = 0;

    /// Includes the minute of `Stop`: 21:00 to 24:00 are 181 minutes.
    int Length() const { return Stop - Start + 1; }
};

/// Numbers the minutes of all sessions of a market consecutively, without the breaks.
class TSessionAxis {
public:
    TSessionAxis() = default;
    explicit TSessionAxis(const TProductTradeTime& times);
    TSessionAxis(const TCodeHandler& codes, const TQuoteCode& code);

    const std::vector<TSessionSpan>& Sessions() const { return sessions_; }
    bool IsEmpty() const { return sessions_.empty(); }
    int SlotCount() const;
    /// Whether trading continues over midnight, so that the day's volume isn't reset then.
    bool RunsOverMidnight() const;
    /// Returns -1 for a minute outside the sessions.
    int SlotOf(int minuteOfDay) const;
    /// Returns minutes since the start of the day, from 1440 on after midnight. For a slot out of range, the
    /// nearest minute.
    int MinuteAt(int slot) const;

private:
    std::vector<TSessionSpan> sessions_;
};

/// The trading day to which a trade at this time belongs. In markets with `TradeJoint`, the night session
/// after a Friday belongs to the Monday.
foundation::TSec1900 GetTradingDayOf(const TProductTradeTime& times, foundation::TSec1900 time);
/// The trading day that is shown at `marketNow`. That is the previous one until the market's clearing time.
foundation::TSec1900 GetCurrentDay(const TProductTradeTime& times, foundation::TSec1900 marketNow);
/// The next (1) or previous (-1) trading day. A Saturday whose night session belongs to the Monday is
/// skipped.
foundation::TSec1900 StepTradingDay(const TProductTradeTime& times, foundation::TSec1900 day, int step);
/// The calendar days whose records make up a trading day, oldest first: a Monday may include the night
/// session before the weekend.
std::vector<foundation::TSec1900> GetDaysToAsk(const TProductTradeTime& times, foundation::TSec1900 day);

}  // namespace datacenter
