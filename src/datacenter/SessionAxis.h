#pragma once

#include <vector>

#include "datacenter/Records.h"
#include "foundation/Times.h"

namespace datacenter {

class TCodeHandler;

/// One trading session in minutes since the start of its day. A session over midnight ends above 1440.
struct TSessionSpan {
    int Start = 0;
    int Stop = 0;

    /// The minute of the stop belongs to the session: 21:00 to 24:00 are 181 minutes.
    int Length() const { return Stop - Start + 1; }
};

/// The minutes of a market's sessions in a row, without its breaks.
class TSessionAxis {
public:
    TSessionAxis() = default;
    explicit TSessionAxis(const TProductTradeTime& times);
    TSessionAxis(const TCodeHandler& codes, const TQuoteCode& code);

    const std::vector<TSessionSpan>& Sessions() const { return sessions_; }
    bool IsEmpty() const { return sessions_.empty(); }
    int SlotCount() const;
    /// Whether trading goes on at midnight, and with it the day's volume.
    bool RunsOverMidnight() const;
    /// -1 for a minute outside the sessions.
    int SlotOf(int minuteOfDay) const;
    /// Minutes since the start of the day, above 1439 behind midnight; a slot outside takes the nearest one.
    int MinuteAt(int slot) const;

private:
    std::vector<TSessionSpan> sessions_;
};

/// The trading day in whose figures a trade of that moment counts: on a market that joins weekends the night
/// after a Friday opens the Monday.
foundation::TSec1900 GetTradingDayOf(const TProductTradeTime& times, foundation::TSec1900 time);
/// The trading day that is on screen at `marketNow`. Until the market clears its figures that is the one
/// before.
foundation::TSec1900 GetCurrentDay(const TProductTradeTime& times, foundation::TSec1900 marketNow);
/// The trading day after (1) or before (-1) it. A Saturday that belongs to the Monday is none.
foundation::TSec1900 StepTradingDay(const TProductTradeTime& times, foundation::TSec1900 day, int step);
/// The days whose lists together make a trading day, oldest first: a Monday may begin with the night session
/// from before the weekend.
std::vector<foundation::TSec1900> GetDaysToAsk(const TProductTradeTime& times, foundation::TSec1900 day);

}  // namespace datacenter
