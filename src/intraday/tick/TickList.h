#pragma once

#include "datacenter/DataCenter.h"

#include <optional>

namespace intraday {

/// The newest trades of one code, header first: what is asked for, and how they grow.
class TTickList {
public:
    explicit TTickList(datacenter::TMarketServices& services) : services_(services) {}

    void Start(const datacenter::TQuoteCode& code);
    /// Nothing while an answer is on its way, or when all is there.
    std::optional<datacenter::THisRequest> NextRequest();
    /// The request was refused: it is made again with the next occasion.
    void Refused() { asked_.reset(); }
    /// Waits for its first trades; live ones are in the answer.
    bool IsLoading() const { return !wanted_.empty(); }
    bool TakeAnswer(const datacenter::THisRequest& request, std::vector<datacenter::TTickRecord> ticks);

    enum class EChange { Nothing, Tick, NewDay };
    EChange TakeQuote();
    /// Quotes came all at once: when trades are missing since the last one, all are asked for anew.
    void CheckForGaps();

    const std::vector<datacenter::TTickRecord>& Ticks() const { return ticks_; }

private:
    std::vector<datacenter::THisRequest> Requests() const;

    datacenter::TMarketServices& services_;
    datacenter::TQuoteCode code_;
    std::vector<datacenter::THisRequest> wanted_;  // in this order; a Monday may begin before the weekend
    std::optional<datacenter::THisRequest> asked_;
    std::vector<datacenter::TTickRecord> ticks_;
    bool replaces_ = false;  // the next answer stands for all that is here
    foundation::TSec1900 day_ = 0;
};

}  // namespace intraday
