#pragma once

#include "datacenter/MinuteDay.h"
#include "feeds/DayFeed.h"

#include <algorithm>

namespace intraday {

/// The trading days that a chart shows of one code, one after the other, with a record for each minute of
/// their sessions. The newest day grows.
class TShownDays {
public:
    static constexpr int MaxDays = 5;

    explicit TShownDays(datacenter::TMarketServices& services) : services_(services) {}

    /// One day; 0 is the current one. Without `ask` it fills from live quotes alone. What is shown of that
    /// day already stays until the answer comes.
    void Start(const datacenter::TQuoteCode& code, foundation::TSec1900 day = 0, bool ask = true);
    void Clear();
    /// False when no more are shown.
    bool AddDay();
    /// The oldest one goes; false for the last one.
    bool RemoveDay();

    int Count() const { return int(days_.size()); }
    /// Start of the newest day; 0 without a code.
    foundation::TSec1900 NewestDay() const { return days_.empty() ? 0 : days_.back()->Feed.Day(); }
    /// The day that the code's market is in now.
    foundation::TSec1900 CurrentDay() const;
    bool IsLive() const { return !days_.empty() && NewestDay() == CurrentDay(); }

    bool IsLoading() const {
        return std::ranges::any_of(days_, [](const auto& day) { return day->Feed.IsLoading(); });
    }

    // The first minute that changed is the answer, -1 when none did.
    int TakeHistory(const datacenter::THisEventParam& answer);
    int TakeQuote(const datacenter::TDailyHQ& change);
    int QuotesUpdated();
    /// Minutes without a trade pass as well.
    int FollowClock();

    /// Of all days, each from its first minute on.
    const std::vector<datacenter::TMinuteRecord>& Minutes() const { return minutes_; }
    const std::vector<int>& DayStarts() const { return dayStarts_; }
    /// The dates on which the days began: a Monday's may be the Saturday.
    std::vector<foundation::TSec1900> Dates() const;
    /// The price that the server compares the newest day with; 0 when it named none.
    qint32 HeaderPrice() const { return days_.empty() ? 0 : days_.back()->Feed.MinuteBefore().Last; }

private:
    struct TDay {
        explicit TDay(const datacenter::TMarketServices& services)
            : Feed(services, datacenter::EPeriodKind::Minutes) {}
        feeds::TDayFeed Feed;
        datacenter::TMinuteDay Aligned = {};
    };

    std::unique_ptr<TDay> MakeDay();
    void Align(TDay& day);
    void Join();
    void TakeNewest();
    /// The newest day changed from that minute on.
    void Replace(int slot);

    datacenter::TMarketServices& services_;
    datacenter::TQuoteCode code_;
    datacenter::TProductTradeTime times_;
    std::vector<std::unique_ptr<TDay>> days_;  // oldest first
    std::vector<datacenter::TMinuteRecord> minutes_;
    std::vector<int> dayStarts_;
    int changed_ = -1;
};

}  // namespace intraday
