#include "intraday/minutes/ShownDays.h"

#include "datacenter/LiveRecords.h"
#include "datacenter/TradingTimes.h"

namespace intraday {

using datacenter::THisRequest;
using datacenter::TMinuteRecord;
using foundation::SecondsPerDay;
using foundation::TSec1900;

namespace {

constexpr int Monday = 1, Saturday = 6;
/// After its end the night session still takes trades for that long.
constexpr int NightTolerance = 600;

THisRequest DayRequest(TSec1900 day) {
    return {0, static_cast<qint32>(day), 0};
}

}  // namespace

void TShownDays::Clear() {
    days_.clear();
    asked_.reset();
    Join();
}

void TShownDays::Start(const datacenter::TQuoteCode& code, TSec1900 day, bool ask) {
    Clear();
    code_ = code;
    times_ = {};
    services_.Codes.GetProductTradeTime(code, times_);
    days_.push_back(MakeDay(day == 0 ? CurrentDay() : datacenter::AdjustToTradingDay(times_, day, 1)));
    for (TPart& part : days_.back().Parts)
        part.IsLoaded = !ask;
    Join();
}

TSec1900 TShownDays::CurrentDay() const {
    const TSec1900 now = services_.Center.GetCodeMarketTime(code_);
    const TSec1900 day = datacenter::GetDaysToAsk(times_, now).Day;
    // Between the night session and the morning a joined Monday has begun all the same.
    const bool isMonday = foundation::DayOfWeek(now) == Monday;
    return times_.TradeJoint && isMonday && day + SecondsPerDay == foundation::Sec1900DayStart(now)
               ? foundation::Sec1900DayStart(now)
               : day;
}

TShownDays::TDay TShownDays::MakeDay(TSec1900 start) const {
    TDay day{start, {}};
    if (times_.TradeJoint && foundation::DayOfWeek(start) == Monday)
        day.Parts.push_back({start - 2 * SecondsPerDay});
    day.Parts.push_back({start});
    return day;
}

bool TShownDays::AddDay() {
    if (days_.empty() || Count() == MaxDays) return false;
    const auto before = [this](TSec1900 day) {
        return datacenter::AdjustToTradingDay(times_, day - SecondsPerDay, 1);
    };
    TSec1900 day = before(days_.front().Start);
    // That Saturday stands at the beginning of the Monday already.
    if (times_.TradeJoint && foundation::DayOfWeek(day) == Saturday) day = before(day);
    days_.insert(days_.begin(), MakeDay(day));
    Join();
    return true;
}

bool TShownDays::RemoveDay() {
    if (Count() < 2) return false;
    const std::vector<TPart>& parts = days_.front().Parts;
    if (std::any_of(parts.begin(), parts.end(),
                    [this](const TPart& part) { return asked_ == DayRequest(part.Day); }))
        asked_.reset();
    days_.erase(days_.begin());
    Join();
    return true;
}

std::optional<THisRequest> TShownDays::NextRequest() {
    if (asked_) return std::nullopt;
    for (auto day = days_.rbegin(); day != days_.rend(); ++day) {
        for (const TPart& part : day->Parts) {
            if (!part.IsLoaded) return asked_ = DayRequest(part.Day);
        }
    }
    return std::nullopt;
}

std::vector<TSec1900> TShownDays::Dates() const {
    std::vector<TSec1900> dates;
    for (const TDay& day : days_)
        dates.push_back(day.Start);
    return dates;
}

void TShownDays::AskAgain() {
    if (!days_.empty()) days_.back().Parts.back().IsLoaded = false;
}

bool TShownDays::TakeAnswer(const THisRequest& request, std::vector<TMinuteRecord> minutes) {
    if (asked_ == request) asked_.reset();
    for (TDay& day : days_) {
        for (TPart& part : day.Parts) {
            if (part.IsLoaded || DayRequest(part.Day) != request) continue;
            part.IsLoaded = true;
            // A server that has nothing of the day may answer with another one.
            const bool isOther = !minutes.empty() && minutes.back().Time != 0 &&
                                 foundation::Sec1900ToDayNumber(minutes.back().Time) <
                                     foundation::Sec1900ToDayNumber(part.Day);
            if (isOther) minutes.clear();
            // What was traded while the answer was on its way may be newer.
            const TSec1900 newest = minutes.empty() ? 0 : minutes.back().Time;
            for (const TMinuteRecord& minute : part.Minutes) {
                if (minute.Time > newest || minutes.empty()) minutes.push_back(minute);
            }
            part.Minutes = std::move(minutes);
            Align(day);
            Join();
            return true;
        }
    }
    return false;
}

int TShownDays::TakeQuote(const datacenter::TQuoteRecord& quote) {
    if (days_.empty() || quote.Time < NewestDay()) return -1;
    TDay& day = days_.back();
    std::vector<TMinuteRecord>& minutes = day.Parts.back().Minutes;
    if (datacenter::WriteMinute(minutes, quote) == datacenter::EMinuteChange::None) return -1;
    const int start = dayStarts_.back(), slot = day.Aligned.Take(minutes.back());
    if (slot < 0) {
        // The first minute, or one just outside the sessions.
        Align(day);
        Join();
        return start;
    }
    const std::vector<TMinuteRecord>& aligned = day.Aligned.Minutes();
    minutes_.resize(size_t(start + slot));
    minutes_.insert(minutes_.end(), aligned.begin() + slot, aligned.end());
    return start + slot;
}

void TShownDays::Align(TDay& day) const {
    std::vector<TMinuteRecord> source;
    for (const TPart& part : day.Parts) {
        for (const TMinuteRecord& minute : part.Minutes) {
            const bool isTrade = minute.Time != 0 && minute.Last != -1;
            if (isTrade || source.empty()) source.push_back(minute);
        }
    }
    datacenter::TAlignContext context;
    context.CompleteDay = day.Start != CurrentDay();
    const datacenter::TSessionAxis axis(times_);
    if (day.Parts.size() > 1 && !axis.IsEmpty()) {
        context.TradingDay = day.Start;
        context.JoinEnd =
            day.Parts.front().Day + TSec1900(axis.Sessions().front().Stop) * 60 + NightTolerance;
    }
    day.Aligned = datacenter::TMinuteDay(times_, source, services_.Center.GetCodeMarketTime(code_), context);
}

void TShownDays::Join() {
    minutes_.clear();
    dayStarts_.clear();
    for (const TDay& day : days_) {
        dayStarts_.push_back(int(minutes_.size()));
        const std::vector<TMinuteRecord>& aligned = day.Aligned.Minutes();
        minutes_.insert(minutes_.end(), aligned.begin(), aligned.end());
        if (&day == &days_.back()) break;
        // An earlier day keeps its room while it is on its way, and when nothing was traded.
        const datacenter::TSessionAxis axis(times_);
        for (int slot = int(aligned.size()); slot < axis.SlotCount(); ++slot) {
            TMinuteRecord blank;
            blank.Time = day.Start + TSec1900(axis.MinuteAt(slot)) * 60;
            blank.Last = -1;
            minutes_.push_back(blank);
        }
    }
}

}  // namespace intraday
