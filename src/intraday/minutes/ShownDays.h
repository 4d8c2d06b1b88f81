#pragma once

#include "datacenter/MinuteDay.h"
#include "feeds/BarFeed.h"
#include "feeds/DayFeed.h"

#include <algorithm>

namespace intraday {

/// The trading days of a code that a chart shows, with a record for each minute of their sessions. The newest
/// day grows.
class TShownDays {
public:
    static constexpr int MaxDays = 5;

    explicit TShownDays(datacenter::TMarketServices& services);

    /// Shows a single day; 0 is the current one. Without `ask`, it is filled from live quotes alone. If the
    /// day is already shown, its minutes stay until the answer comes.
    void Start(const datacenter::TQuoteCode& code, foundation::TSec1900 day = 0, bool ask = true);
    void Clear();
    /// Adds the day before the oldest one; false if there are `MaxDays`.
    bool AddDay();
    /// Removes the oldest day; false if it is the only one.
    bool RemoveDay();

    int Count() const { return int(days_.size()); }
    /// Start of the newest day; 0 without a code.
    foundation::TSec1900 NewestDay() const { return days_.empty() ? 0 : days_.back()->Feed.Day(); }
    /// The current trading day of the code's market.
    foundation::TSec1900 CurrentDay() const;
    bool IsLive() const { return !days_.empty() && NewestDay() == CurrentDay(); }

    bool IsLoading() const {
        return std::ranges::any_of(days_, [](const auto& day) { return day->Feed.IsLoading(); });
    }

    // These return the first minute that has changed, or -1. After a change of the day bars, it is 0.
    int TakeHistory(const datacenter::THisEventParam& answer);
    int TakeQuote(const datacenter::TDailyHQ& change);
    int QuotesUpdated();
    /// Adds minutes that have passed without a trade.
    int FollowClock();

    /// The minutes of all days, one day after the other.
    const std::vector<datacenter::TMinuteRecord>& Minutes() const { return minutes_; }
    const std::vector<int>& DayStarts() const { return dayStarts_; }
    /// The calendar dates on which the trading days began. For a Monday, that may be Saturday.
    std::vector<foundation::TSec1900> Dates() const;
    /// The reference price that the server has sent with the newest day; 0 if there is none.
    qint32 HeaderPrice() const { return days_.empty() ? 0 : days_.back()->Feed.MinuteBefore().Last; }
    /// The one sent with the day of this minute if that is an earlier day than the newest one, else 0.
    qint32 EarlierHeaderPrice(int minute) const;
    /// The day bar of the newest day, or of so many trading days before. Only for an earlier day than the
    /// current one; nullptr until it is loaded.
    const datacenter::TKLineBar* DayBar(int daysBefore) const;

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
    /// Copies the newest day's minutes again, from this slot on.
    void Replace(int slot);

    datacenter::TMarketServices& services_;
    datacenter::TQuoteCode code_;
    datacenter::TProductTradeTime times_;
    std::vector<std::unique_ptr<TDay>> days_;  // oldest first
    feeds::TBarFeed dayBars_;
    std::vector<datacenter::TMinuteRecord> minutes_;
    std::vector<int> dayStarts_;
    int changed_ = -1;
};

}  // namespace intraday
