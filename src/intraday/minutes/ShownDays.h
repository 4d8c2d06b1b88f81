#pragma once

#include "datacenter/DataCenter.h"
#include "datacenter/MinuteDay.h"

namespace intraday {

/// The trading days that a chart shows of one code, one after the other: which ones they are, what is still
/// to be asked for, and the newest day as it grows. A Monday may begin with the night session from before the
/// weekend, which is an answer of its own.
class TShownDays {
public:
    static constexpr int MaxDays = 5;

    explicit TShownDays(datacenter::TMarketServices& services) : services_(services) {}

    /// One day; 0 is the current one. Without `ask` it fills from live quotes alone.
    void Start(const datacenter::TQuoteCode& code, foundation::TSec1900 day = 0, bool ask = true);
    void Clear();
    /// False when no more are shown.
    bool AddDay();
    /// The oldest one goes; false for the last one.
    bool RemoveDay();

    int Count() const { return int(days_.size()); }
    /// Start of the newest day; 0 without a code.
    foundation::TSec1900 NewestDay() const { return days_.empty() ? 0 : days_.back().Start; }
    /// The day that the code's market is in now.
    foundation::TSec1900 CurrentDay() const;
    bool IsLive() const { return !days_.empty() && NewestDay() == CurrentDay(); }

    /// What to ask for next, the newest day first; nothing while an answer is on its way.
    std::optional<datacenter::THisRequest> NextRequest();
    /// The request was refused: it is made again with the next occasion.
    void Refused() { asked_.reset(); }
    bool IsWaiting() const { return asked_.has_value(); }
    /// The newest day lacks trades: it is asked for once more, and stays as it is until then.
    void AskAgain();
    /// False for an answer to something else. One to a request that was refused as a repeated one counts.
    bool TakeAnswer(const datacenter::THisRequest& request, std::vector<datacenter::TMinuteRecord> minutes);
    /// The first minute that changed, -1 when none did.
    int TakeQuote(const datacenter::TQuoteRecord& quote);

    /// Of all days, each from its first minute on.
    const std::vector<datacenter::TMinuteRecord>& Minutes() const { return minutes_; }
    const std::vector<int>& DayStarts() const { return dayStarts_; }
    std::vector<foundation::TSec1900> Dates() const;
    /// The price that the server compares the newest day with; 0 when it named none.
    qint32 HeaderPrice() const { return days_.empty() ? 0 : days_.back().Aligned.Header().Last; }

private:
    struct TPart {
        foundation::TSec1900 Day = 0;
        bool IsLoaded = false;
        std::vector<datacenter::TMinuteRecord> Minutes = {};
    };
    struct TDay {
        foundation::TSec1900 Start = 0;
        std::vector<TPart> Parts;  // the last one is the day itself
        datacenter::TMinuteDay Aligned = {};
    };

    TDay MakeDay(foundation::TSec1900 start) const;
    void Align(TDay& day) const;
    void Join();

    datacenter::TMarketServices& services_;
    datacenter::TQuoteCode code_;
    datacenter::TProductTradeTime times_;
    std::vector<TDay> days_;  // oldest first
    std::optional<datacenter::THisRequest> asked_;
    std::vector<datacenter::TMinuteRecord> minutes_;
    std::vector<int> dayStarts_;
};

}  // namespace intraday
