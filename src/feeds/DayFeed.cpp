#include "feeds/DayFeed.h"

#include "datacenter/DiskHistory.h"
#include "datacenter/LiveRecords.h"
#include "datacenter/SessionAxis.h"
#include "datacenter/SpreadData.h"
#include "datacenter/TradingTimes.h"

namespace feeds {

using datacenter::EPeriodKind;
using datacenter::TMinuteRecord;
using datacenter::TTickRecord;
using foundation::TSec1900;

namespace {

constexpr quint8 WholeDay = 0, LastTicks = 2;
/// In seconds. If a quote is newer than the latest record by more than this, records are missing, not just
/// late.
constexpr TSec1900 LostTime = 120;

bool IsHeader(const TTickRecord&) {
    return true;  // the first tick is never a trade
}

bool IsHeader(const TMinuteRecord& record) {
    return record.Time == 0 || record.Last == TMinuteRecord::NoPrice;  // or a placeholder
}

bool IsSame(const TMinuteRecord& a, const TMinuteRecord& b) {
    const auto values = [](const TMinuteRecord& r) {
        return std::tie(r.Time, r.Volume, r.OpenInterest, r.Last, r.AverageOffset, r.BidOffset, r.AskOffset);
    };
    return values(a) == values(b);
}

/// Appends the records of a day. Its header is only kept if there are no records yet.
template <typename TRecord>
void Join(std::vector<TRecord>& records, const std::vector<TRecord>& more, TSec1900 day) {
    // A server without data for this day may answer with that of an earlier one.
    if (more.empty() || (more.back().Time != 0 && more.back().Time < day)) return;
    const bool hasHeader = IsHeader(more.front());
    if (records.size() <= 1) records = {hasHeader ? more.front() : TRecord()};
    records.insert(records.end(), more.begin() + hasHeader, more.end());
}

}  // namespace

TDayFeed::TDayFeed(const datacenter::TMarketServices& services, EPeriodKind kind, QObject* parent)
    : QObject(parent), services_(services), kind_(kind), question_(services) {}

TSec1900 TDayFeed::CurrentDay() const {
    return datacenter::GetCurrentDay(times_, services_.Center.GetCodeMarketTime(code_));
}

TSec1900 TDayFeed::DayBefore() const {
    return days_.empty() ? 0 : datacenter::StepTradingDay(times_, Day(), -1);
}

bool TDayFeed::IsCurrent() const {
    return !days_.empty() && Day() == CurrentDay();
}

void TDayFeed::Clear() {
    question_.Drop();
    code_ = {};
    days_.clear();
    ticks_.clear();
    minutes_.clear();
    isLoading_ = isFollowing_ = false;
}

void TDayFeed::Choose(const datacenter::TQuoteCode& code, TSec1900 day) {
    const TSec1900 before = code == code_ ? Day() : 0;
    code_ = code;
    times_ = {};
    services_.Codes.GetProductTradeTime(code, times_);
    const TSec1900 current = CurrentDay();
    const TSec1900 chosen = day ? datacenter::AdjustToTradingDay(times_, day, 1) : current;
    isFollowing_ = chosen >= current;
    days_ = datacenter::GetDaysToAsk(times_, std::min(chosen, current));
    isLoading_ = false;
    if (Day() == before) return;
    ticks_.clear();
    minutes_.clear();
    askedForLost_ = 0;
}

void TDayFeed::Load(const datacenter::TQuoteCode& code, TSec1900 day) {
    if (!services_.Codes.IsValidCode(code)) return Clear();
    Choose(code, day);
    isLoading_ = true;
    coming_ = {};
    at_ = 0;
    Ask();
}

void TDayFeed::Begin(const datacenter::TQuoteCode& code) {
    Clear();
    if (!services_.Codes.IsValidCode(code)) return;
    Choose(code, 0);
}

void TDayFeed::Refresh() {
    datacenter::ClearDiskHistory({code_});
    Load(code_, isFollowing_ ? 0 : Day());
}

void TDayFeed::Ask() {
    const auto day = static_cast<qint32>(days_[at_]);
    const bool isPart = IsTicks() && mostTicks_ > 0 && days_.size() == 1;
    question_.Ask({code_, kind_, 1}, isPart ? datacenter::THisRequest{LastTicks, day, mostTicks_}
                                            : datacenter::THisRequest{WholeDay, day, 0});
}

void TDayFeed::TakeHistory(const datacenter::THisEventParam& answer) {
    const std::optional<datacenter::THisData> data = question_.TakeAnswer(answer);
    if (!data) return;
    Join(coming_.Ticks, data->Ticks, days_[at_]);
    Join(coming_.Minutes, data->Minutes, days_[at_]);
    if (++at_ < days_.size()) return Ask();
    ticks_ = std::move(coming_.Ticks);
    minutes_ = std::move(coming_.Minutes);
    if (!minutes_.empty())
        minutes_.erase(std::remove_if(minutes_.begin() + 1, minutes_.end(),
                                      [](const TMinuteRecord& record) { return IsHeader(record); }),
                       minutes_.end());
    isLoading_ = false;
    const quint32 volume = IsTicks() ? (ticks_.empty() ? 0 : ticks_.back().Volume)
                                     : (minutes_.empty() ? 0 : minutes_.back().Volume);
    const datacenter::TQuoteRecord* now = services_.Prices.GetQuoteRecord(code_);
    if (isFollowing_ && volume == 0 && now && LacksTrades(*now)) question_.TryLater([this] { Load(code_); });
    for (const datacenter::TQuoteRecord& quote : question_.TakeMissed(volume))
        if (isFollowing_) Take(quote);
    Q_EMIT Loaded();
}

bool TDayFeed::Follow() {
    const datacenter::TQuoteRecord* held = services_.Prices.GetQuoteRecord(code_);
    return held && Take(*held);
}

bool TDayFeed::Take(const datacenter::TQuoteRecord& held) {
    if (held.Time < days_.front() || !services_.Codes.HasPrice(code_, datacenter::FieldLast, held.Last))
        return false;
    const datacenter::TQuoteRecord quote = datacenter::FillSpreadPrices(services_.Codes, code_, held);
    if (IsTicks()) return datacenter::AppendTick(ticks_, quote, services_.Codes.HasVolumes(code_));
    const TMinuteRecord newest = minutes_.empty() ? TMinuteRecord() : minutes_.back();
    return datacenter::WriteMinute(minutes_, quote) != datacenter::EMinuteChange::None &&
           !IsSame(newest, minutes_.back());
}

void TDayFeed::TakeQuote(const datacenter::TDailyHQ& change) {
    if (change.Code != code_ || !isFollowing_) return;
    question_.TakeQuote(change);
    if (!IsCurrent()) return Load(code_);
    // Only trades add ticks. Before the opening, other fields change while the record still has yesterday's
    // volume.
    const int traded = services_.Codes.HasVolumes(code_) ? datacenter::FieldVolume : datacenter::FieldLast;
    if (isLoading_ || (IsTicks() && change.Field != traded)) return;
    if (Follow()) Q_EMIT Grown();
}

bool TDayFeed::LacksTrades(const datacenter::TQuoteRecord& quote) const {
    if (quote.Time < days_.front()) return false;
    if (IsTicks()) return quote.Volume > (ticks_.empty() ? 0 : ticks_.back().Volume) + quote.LastVolume;
    const TMinuteRecord newest = minutes_.empty() ? TMinuteRecord() : minutes_.back();
    return quote.Volume > newest.Volume && quote.Time > newest.Time + LostTime;
}

void TDayFeed::QuotesUpdated() {
    if (!isFollowing_) return question_.AskAgain();
    if (!IsCurrent()) return Load(code_);
    if (isLoading_) return question_.AskAgain();
    const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(code_);
    if (!quote) return;
    // Only once for each gap, as the server may not have the missing trades either.
    if (LacksTrades(*quote) && quote->Time > askedForLost_ + LostTime) {
        askedForLost_ = quote->Time;
        return Load(code_);
    }
    if (Follow()) Q_EMIT Grown();
}

}  // namespace feeds
