#include "intraday/tick/TickList.h"

#include "datacenter/LiveRecords.h"

namespace intraday {

using datacenter::THisRequest;
using foundation::SecondsPerDay;
using foundation::TSec1900;

namespace {

constexpr quint8 WholeDay = 0, LastTicks = 2;
constexpr qint32 TickCount = 2000;

}  // namespace

void TTickList::Start(const datacenter::TQuoteCode& code) {
    code_ = code;
    ticks_.clear();
    asked_.reset();
    replaces_ = false;
    wanted_ = Requests();
    day_ = foundation::Sec1900DayStart(services_.Center.GetCodeMarketTime(code));
}

std::vector<THisRequest> TTickList::Requests() const {
    datacenter::TProductTradeTime times;
    services_.Codes.GetProductTradeTime(code_, times);
    const TSec1900 now = services_.Center.GetCodeMarketTime(code_);
    if (times.TradeJoint && foundation::DayOfWeek(now) == 1)
        return {{WholeDay, qint32(now - 2 * SecondsPerDay), 0}, {WholeDay, qint32(now), 0}};
    return {{LastTicks, qint32(now), TickCount}};
}

void TTickList::CheckForGaps() {
    const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(code_);
    if (!quote || IsLoading() || ticks_.empty()) return;
    if (quote->Volume <= ticks_.back().Volume + quote->LastVolume) return;
    wanted_ = Requests();
    replaces_ = true;
}

std::optional<THisRequest> TTickList::NextRequest() {
    if (asked_ || wanted_.empty()) return std::nullopt;
    return asked_ = wanted_.front();
}

bool TTickList::TakeAnswer(const THisRequest& request, std::vector<datacenter::TTickRecord> ticks) {
    // A request that was refused as a repeated one gets the answer to the first.
    if (wanted_.empty() || wanted_.front() != request) return false;
    asked_.reset();
    wanted_.erase(wanted_.begin());
    if (std::exchange(replaces_, false)) ticks_.clear();
    // The header of the second list would be a trade that never was.
    const size_t first = ticks_.empty() || ticks.empty() ? 0 : 1;
    ticks_.insert(ticks_.end(), ticks.begin() + qsizetype(first), ticks.end());
    return true;
}

TTickList::EChange TTickList::TakeQuote() {
    const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(code_);
    if (!quote || quote->Time == 0 || IsLoading()) return EChange::Nothing;
    // Volumes count anew each day.
    if (foundation::Sec1900DayStart(quote->Time) > day_) return EChange::NewDay;
    return datacenter::AppendTick(ticks_, *quote) ? EChange::Tick : EChange::Nothing;
}

}  // namespace intraday
