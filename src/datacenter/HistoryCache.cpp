#include "datacenter/HistoryCache.h"

#include <algorithm>

#include "datacenter/LiveRecords.h"
#include "datacenter/QuotePrices.h"

namespace datacenter {

namespace {

constexpr int AnswersPerKind = 4;
constexpr qsizetype MaxCodes = 300;  // limits the memory when the user steps through many codes

// Weeks, months and years are made from day bars.
EPeriodKind CachedKind(EPeriodKind kind) {
    const bool longer = kind == EPeriodKind::Week || kind == EPeriodKind::Month || kind == EPeriodKind::Year;
    return longer ? EPeriodKind::Day : kind;
}

}  // namespace

void THistoryCache::Store(const TDataID& id, const THisRequest& request, qint32 start, THisData data,
                          foundation::TSec1900 liveDay) {
    TCodeAnswers& code = codes_[id.Code];
    code.LastUse = ++uses_;
    const EPeriodKind kind = CachedKind(id.Kind);
    std::erase_if(code.Answers, [&](const auto& entry) {
        return entry.first == kind && entry.second.Request == request && entry.second.Start == start;
    });
    code.Answers.push_front({kind, {request, start, liveDay, std::move(data)}});
    int kept = 0;
    std::erase_if(code.Answers,
                  [&](const auto& entry) { return entry.first == kind && ++kept > AnswersPerKind; });
    if (codes_.size() > MaxCodes) DropOldest();
}

const THisData* THistoryCache::Find(const TDataID& id, const THisRequest& request) const {
    const auto code = codes_.constFind(id.Code);
    if (code == codes_.cend()) return nullptr;
    code->LastUse = ++uses_;
    const THisData* newest = nullptr;
    for (const auto& [kind, answer] : code->Answers) {
        if (kind != CachedKind(id.Kind)) continue;
        if (answer.Request == request) return &answer.Data;
        if (!newest) newest = &answer.Data;
    }
    return newest;
}

void THistoryCache::Grow(const TQuoteCode& code, const TQuoteRecord& quote) {
    const auto found = codes_.find(code);
    if (found == codes_.end() || quote.Last == 0) return;
    const foundation::TSec1900 day = foundation::Sec1900DayStart(quote.Time);
    for (auto& [kind, answer] : found->Answers) {
        if (answer.LiveDay != day) continue;
        if (kind == EPeriodKind::Ticks) AppendTick(answer.Data.Ticks, quote);
        if (kind == EPeriodKind::Minutes) WriteMinute(answer.Data.Minutes, quote);
    }
}

void THistoryCache::DropOldest() {
    auto oldest = codes_.begin();
    for (auto code = codes_.begin(); code != codes_.end(); ++code) {
        if (code->LastUse < oldest->LastUse) oldest = code;
    }
    codes_.erase(oldest);
}

}  // namespace datacenter
