#pragma once

#include "datacenter/DataCenter.h"
#include "datacenter/LiveBars.h"

namespace spreads {

/// The history of one spread since the program was started: trades, minutes and bars, made from its quotes as
/// in a live chart. Answers requests in the same form as a server.
class TSpreadHistory {
public:
    explicit TSpreadHistory(const datacenter::TCodeHandler& codes)
        : codes_(codes), liveMinutes_(codes), liveDays_(codes) {}

    /// To be called when the code of the spread, or the sessions of its market, may have changed.
    void SetCode(const datacenter::TQuoteCode& code);
    /// Limits the number of ticks, and of minutes. The oldest ones are removed first.
    void SetLimit(size_t records) { limit_ = records; }

    /// Adds a quote. `isLive`: no trades were missed since the last one. Returns true if it begins a day of
    /// which trades may have been missed. It then isn't counted as a trade, and pages have to load the
    /// records of that day again.
    bool Take(const datacenter::TQuoteRecord& quote, bool isLive);

    datacenter::THisData Answer(const datacenter::TDataID& id, const datacenter::THisRequest& request,
                                qint32 start) const;

private:
    struct TDay {
        foundation::TSec1900 Start = 0;
        // Each with the header as its first record.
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
