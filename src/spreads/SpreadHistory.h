#pragma once

#include "datacenter/DataCenter.h"
#include "datacenter/LiveBars.h"

namespace spreads {

/// What one spread has cost since the program began: its trades, minutes and bars, by the rules by which
/// charts grow themselves. Answers questions as a server does for other codes.
class TSpreadHistory {
public:
    explicit TSpreadHistory(const datacenter::TCodeHandler& codes)
        : codes_(codes), liveMinutes_(codes), liveDays_(codes) {}

    /// The spread may have got another code, or its market other sessions.
    void SetCode(const datacenter::TQuoteCode& code);
    /// Of trades and minutes each; the oldest go first.
    void SetLimit(size_t records) { limit_ = records; }

    /// `isLive`: nothing was traded unheard since the last quote. True when a day begins in which something
    /// may have been: it is no trade, and whoever holds records of that day has to ask anew.
    bool Take(const datacenter::TQuoteRecord& quote, bool isLive);

    datacenter::THisData Answer(const datacenter::TDataID& id, const datacenter::THisRequest& request,
                                qint32 start) const;

private:
    struct TDay {
        foundation::TSec1900 Start = 0;
        // Header first.
        std::vector<datacenter::TTickRecord> Ticks;
        std::vector<datacenter::TMinuteRecord> Minutes;
    };

    void BeginDay(foundation::TSec1900 day, const datacenter::TQuoteRecord& quote, bool isKnown);
    void DropOldest();

    const datacenter::TCodeHandler& codes_;
    datacenter::TQuoteCode code_;
    datacenter::TProductTradeTime times_;
    size_t limit_ = 0;
    bool isFollowed_ = false;
    datacenter::TQuoteRecord last_;

    std::vector<TDay> days_;
    datacenter::TLiveBars liveMinutes_, liveDays_;
    std::vector<datacenter::TKLineBar> minuteBars_, dayBars_;
};

}  // namespace spreads
