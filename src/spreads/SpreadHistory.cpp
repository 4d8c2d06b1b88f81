#include "spreads/SpreadHistory.h"

#include <algorithm>

#include "datacenter/BarFolding.h"
#include "datacenter/LiveRecords.h"
#include "datacenter/RecordRange.h"
#include "datacenter/SessionAxis.h"
#include "datacenter/TradingTimes.h"

namespace spreads {

using datacenter::EPeriodKind;
using datacenter::TMinuteRecord;
using datacenter::TQuoteRecord;
using foundation::TSec1900;

namespace {

/// One tenth of the records is removed at once when the limit is exceeded.
constexpr size_t DroppedPart = 10;

template <typename TRecord>
void DropFront(std::vector<TRecord>& records, size_t limit) {
    if (records.size() > limit)
        records.erase(records.begin(), records.begin() + ptrdiff_t(limit / DroppedPart + 1));
}

}  // namespace

void TSpreadHistory::SetCode(const datacenter::TQuoteCode& code) {
    code_ = code;
    times_ = {};
    codes_.GetProductTradeTime(code, times_);
    liveMinutes_.Start({code_, EPeriodKind::MinuteBars, 1}, minuteBars_, last_.Volume, last_);
    liveDays_.Start({code_, EPeriodKind::Day, 1}, dayBars_, last_.Volume, last_);
}

bool TSpreadHistory::Take(const TQuoteRecord& quote, bool isLive) {
    const bool wasFollowed = std::exchange(isFollowed_, isLive);
    if (quote.Time == 0 || !codes_.HasPrice(code_, datacenter::FieldLast, quote.Last)) return false;
    const TSec1900 day = datacenter::AdjustToTradingDay(times_, quote.Time, 1);
    if (!days_.empty() && day < days_.back().Start) return false;
    const bool isNewDay = days_.empty() || day > days_.back().Start;
    const bool isKnown = wasFollowed && isLive;
    if (isNewDay) BeginDay(day, quote, isKnown);

    TDay& today = days_.back();
    datacenter::AppendTick(today.Ticks, quote, codes_.HasVolumes(code_));
    datacenter::WriteMinute(today.Minutes, quote);
    liveMinutes_.Take(minuteBars_, quote);
    liveDays_.Take(dayBars_, quote);
    last_ = quote;
    DropOldest();
    return isNewDay && !isKnown;
}

void TSpreadHistory::BeginDay(TSec1900 day, const TQuoteRecord& quote, bool isKnown) {
    // Volumes may continue over midnight, and from the night session before a weekend to the Monday.
    const bool goesOn =
        datacenter::TSessionAxis(times_).RunsOverMidnight() ||
        datacenter::GetTradingDayOf(times_, last_.Time) == datacenter::GetTradingDayOf(times_, quote.Time);
    const quint32 before = !isKnown                                 ? quote.Volume
                           : goesOn && quote.Volume >= last_.Volume ? last_.Volume
                                                                    : 0;
    TDay begun{day, {datacenter::TickHeaderOf(quote)}, {datacenter::MinuteHeaderOf(quote)}};
    begun.Ticks[0].Volume = begun.Minutes[0].Volume = before;
    if (!isKnown) {
        begun.Minutes[0].Last = TMinuteRecord::NoPrice;
        begun.Ticks.push_back(datacenter::TickOf(quote));  // so that lines begin at this price
        liveMinutes_.Start({code_, EPeriodKind::MinuteBars, 1}, {}, before, quote);
    }
    days_.push_back(std::move(begun));
}

void TSpreadHistory::DropOldest() {
    size_t ticks = 0, minutes = 0;
    for (const TDay& day : days_) {
        ticks += day.Ticks.size();
        minutes += day.Minutes.size();
    }
    if (days_.size() > 1 && (ticks > limit_ || minutes > limit_))
        days_.erase(days_.begin());
    else
        DropFront(days_.front().Ticks, limit_);  // the first one left then serves as a header
    DropFront(minuteBars_, limit_);
}

datacenter::THisData TSpreadHistory::Answer(const datacenter::TDataID& id,
                                            const datacenter::THisRequest& request, qint32 start) const {
    datacenter::THisData answer;
    const auto take = [&answer](const auto& records, const datacenter::TRecordRange& range, auto& out) {
        const auto part = range.Of(records);
        out.assign(part.begin(), part.end());
        answer.Position = range.Position;
    };
    if (id.Kind == EPeriodKind::Ticks || id.Kind == EPeriodKind::Minutes) {
        const auto day =
            std::ranges::find(days_, foundation::Sec1900DayStart(TSec1900(request.From)), &TDay::Start);
        if (day == days_.end()) return answer;
        const auto range = [&](const auto& records) {
            return datacenter::RangeOfDay(int(records.size()), request, start);
        };
        if (id.Kind == EPeriodKind::Ticks)
            take(day->Ticks, range(day->Ticks), answer.Ticks);
        else
            take(day->Minutes, range(day->Minutes), answer.Minutes);
        return answer;
    }
    const auto takeBars = [&](const std::vector<datacenter::TKLineBar>& bars) {
        take(bars, datacenter::RangeOfBars(int(bars.size()), request), answer.Bars);
    };
    if (id.Kind == EPeriodKind::MinuteBars)
        takeBars(minuteBars_);
    else if (id.Kind == EPeriodKind::FiveMinuteBars)
        takeBars(datacenter::FoldBars(codes_, {code_, id.Kind, 1}, minuteBars_));
    else
        takeBars(dayBars_);
    return answer;
}

}  // namespace spreads
