#include "intraday/minutes/ShownDays.h"

#include "datacenter/SessionAxis.h"

namespace intraday {

using datacenter::TMinuteRecord;
using foundation::TSec1900;

namespace {

/// Seconds after the end of the night session in which trades still belong to it.
constexpr int NightTolerance = 600;
constexpr int DayBars = 250;  // loaded at once; more for a day that is further back

}  // namespace

TShownDays::TShownDays(datacenter::TMarketServices& services) : services_(services), dayBars_(services) {
    QObject::connect(&dayBars_, &feeds::TBarFeed::ReachedTime, &dayBars_, [this] { changed_ = 0; });
}

void TShownDays::Clear() {
    days_.clear();
    dayBars_.Clear();
    Join();
}

std::unique_ptr<TShownDays::TDay> TShownDays::MakeDay() {
    auto day = std::make_unique<TDay>(services_);
    QObject::connect(&day->Feed, &feeds::TDayFeed::Loaded, &day->Feed, [this, shown = day.get()] {
        Align(*shown);
        Join();
    });
    QObject::connect(&day->Feed, &feeds::TDayFeed::Grown, &day->Feed, [this] { TakeNewest(); });
    return day;
}

void TShownDays::Start(const datacenter::TQuoteCode& code, TSec1900 day, bool ask) {
    code_ = code;
    times_ = {};
    services_.Codes.GetProductTradeTime(code, times_);
    if (days_.empty()) days_.push_back(MakeDay());
    days_.erase(days_.begin(), days_.end() - 1);
    feeds::TDayFeed& feed = days_.back()->Feed;
    if (ask)
        feed.Load(code, day);
    else
        feed.Begin(code);
    Align(*days_.back());
    Join();
    if (IsLive()) return;
    dayBars_.Load({code, datacenter::EPeriodKind::Day, 1}, DayBars, DayBar(0) == nullptr);
    dayBars_.ReachBack(NewestDay() - 1);
}

const datacenter::TKLineBar* TShownDays::DayBar(int daysBefore) const {
    const std::vector<datacenter::TKLineBar>& bars = dayBars_.Bars();
    const auto day = std::ranges::find(bars, NewestDay(), &datacenter::TKLineBar::Time);
    return day == bars.end() || day - bars.begin() < daysBefore ? nullptr : &*(day - daysBefore);
}

qint32 TShownDays::EarlierHeaderPrice(int minute) const {
    const auto next = std::ranges::upper_bound(dayStarts_, minute);
    return next == dayStarts_.begin() || next == dayStarts_.end()
               ? 0
               : days_[size_t(next - dayStarts_.begin() - 1)]->Feed.MinuteBefore().Last;
}

TSec1900 TShownDays::CurrentDay() const {
    return datacenter::GetCurrentDay(times_, services_.Center.GetCodeMarketTime(code_));
}

bool TShownDays::AddDay() {
    if (days_.empty() || Count() == MaxDays) return false;
    const TSec1900 before = days_.front()->Feed.DayBefore();
    days_.insert(days_.begin(), MakeDay());
    days_.front()->Feed.Load(code_, before);
    Join();
    return true;
}

bool TShownDays::RemoveDay() {
    if (Count() < 2) return false;
    days_.erase(days_.begin());
    Join();
    return true;
}

int TShownDays::TakeHistory(const datacenter::THisEventParam& answer) {
    changed_ = -1;
    for (const auto& day : days_)
        day->Feed.TakeHistory(answer);
    dayBars_.TakeHistory(answer);
    return changed_;
}

int TShownDays::TakeQuote(const datacenter::TDailyHQ& change) {
    changed_ = -1;
    if (!days_.empty()) days_.back()->Feed.TakeQuote(change);
    return changed_;
}

int TShownDays::QuotesUpdated() {
    changed_ = -1;
    for (const auto& day : days_)
        day->Feed.QuotesUpdated();
    // Only asks again for an answer that was lost. Otherwise a bar of the new day would follow one that had
    // been loaded before its day ended.
    if (dayBars_.IsWaiting()) dayBars_.QuotesUpdated();
    return changed_;
}

int TShownDays::FollowClock() {
    changed_ = -1;
    if (!IsLive() || days_.back()->Feed.IsLoading()) return changed_;
    const int slot = days_.back()->Aligned.FollowClock(services_.Center.GetCodeMarketTime(code_));
    if (slot >= 0) Replace(slot);
    return changed_;
}

std::vector<TSec1900> TShownDays::Dates() const {
    std::vector<TSec1900> dates;
    for (const auto& day : days_) {
        const std::vector<TMinuteRecord>& minutes = day->Aligned.Minutes();
        dates.push_back(minutes.empty() ? day->Feed.Day() : foundation::Sec1900DayStart(minutes[0].Time));
    }
    return dates;
}

void TShownDays::TakeNewest() {
    TDay& day = *days_.back();
    const int slot = day.Aligned.Take(day.Feed.Minutes().back());
    if (slot >= 0) return Replace(slot);
    // There is no slot for this minute: it is the first one, or just outside the sessions.
    const int start = dayStarts_.back();
    Align(day);
    Join();
    changed_ = start;
}

void TShownDays::Replace(int slot) {
    const int start = dayStarts_.back();
    const std::vector<TMinuteRecord>& aligned = days_.back()->Aligned.Minutes();
    minutes_.resize(size_t(start + slot));
    minutes_.insert(minutes_.end(), aligned.begin() + slot, aligned.end());
    changed_ = start + slot;
}

void TShownDays::Align(TDay& day) {
    const TSec1900 start = day.Feed.Day();
    datacenter::TAlignContext context;
    context.CompleteDay = start != CurrentDay();
    if (const TMinuteRecord& before = day.Feed.MinuteBefore(); before.Last == TMinuteRecord::NoPrice)
        context.VolumeBefore = before.Volume;
    const datacenter::TSessionAxis axis(times_);
    if (const std::vector<TSec1900> parts = datacenter::GetDaysToAsk(times_, start);
        parts.size() > 1 && !axis.IsEmpty()) {
        context.TradingDay = start;
        context.JoinEnd = parts.front() + TSec1900(axis.Sessions().front().Stop) * 60 + NightTolerance;
    }
    day.Aligned = datacenter::TMinuteDay(times_, day.Feed.Minutes(),
                                         services_.Center.GetCodeMarketTime(code_), context);
}

void TShownDays::Join() {
    changed_ = 0;
    minutes_.clear();
    dayStarts_.clear();
    for (const auto& day : days_) {
        dayStarts_.push_back(int(minutes_.size()));
        const std::vector<TMinuteRecord>& aligned = day->Aligned.Minutes();
        minutes_.insert(minutes_.end(), aligned.begin(), aligned.end());
        if (&day == &days_.back()) break;
        // An earlier day always has all its slots, also while it is being loaded or if nothing was traded.
        const datacenter::TSessionAxis axis(times_);
        for (int slot = int(aligned.size()); slot < axis.SlotCount(); ++slot) {
            TMinuteRecord blank;
            blank.Time = day->Feed.Day() + TSec1900(axis.MinuteAt(slot)) * 60;
            blank.Last = TMinuteRecord::NoPrice;
            minutes_.push_back(blank);
        }
    }
}

}  // namespace intraday
