#include "details/DealFeed.h"

#include "datacenter/LiveRecords.h"
#include "datacenter/SessionAxis.h"

namespace details {

using datacenter::TTickRecord;
using foundation::Sec1900DayStart;
using foundation::TSec1900;
using pages::TDeal;

namespace {

constexpr qint32 Newest = -1;
constexpr int AnswerLimit = 20000;  // an answer that was lost must not close the way for ever
constexpr int MorningMarket = 60;
constexpr quint32 MorningEnd = 10 * 3600 + 30 * 60;

}  // namespace

TDealFeed::TDealFeed(datacenter::TMarketServices& services, int pageSize, QObject* parent)
    : QObject(parent), services_(services), pageSize_(pageSize) {}

void TDealFeed::Clear() {
    code_ = {};
    days_.clear();
    at_ = 0;
    deals_.clear();
    first_ = 0;
    isLoaded_ = isWaiting_ = false;
}

void TDealFeed::Load(const datacenter::TQuoteCode& code) {
    // What is there stays on screen until the answer comes.
    if (code != code_) Clear();
    code_ = code;
    days_.clear();
    isLoaded_ = isWaiting_ = false;
    if (!services_.Codes.IsValidCode(code)) return;
    runsOverMidnight_ = datacenter::TSessionAxis(services_.Codes, code).RunsOverMidnight();
    const datacenter::TDaysToAsk days =
        datacenter::GetDaysToAsk(services_.Codes, code, services_.Center.GetCodeMarketTime(code));
    if (days.NightBefore) days_.push_back(*days.NightBefore);
    days_.push_back(days.Day);
    at_ = days_.size() - 1;
    Ask(Newest, pageSize_);
}

void TDealFeed::Ask(qint32 start, qint32 count) {
    asked_ = {2, static_cast<qint32>(days_[at_]), count};
    askedStart_ = start;
    const datacenter::TDataID id{code_, datacenter::EPeriodKind::Ticks, 1};
    // Refused: the next key, wheel turn or reload asks again.
    isWaiting_ =
        services_.Center.RequestHisData(this, id, asked_, start) == datacenter::ERequestResult::Accepted;
    waitingSince_.start();
}

bool TDealFeed::IsWaiting() const {
    return isWaiting_ && waitingSince_.elapsed() < AnswerLimit;
}

bool TDealFeed::LoadOlder() {
    if (IsWaiting()) return false;
    if (!isLoaded_ && !days_.empty()) Load(code_);
    if (!isLoaded_ || !HasOlder()) return false;
    if (first_ > 0) {
        Ask(std::max(0, first_ - pageSize_), first_);
    } else {
        --at_;
        Ask(Newest, pageSize_);
    }
    return true;
}

void TDealFeed::TakeAnswer(const datacenter::THisEventParam& answer) {
    if (answer.Requester != this || answer.Id.Kind != datacenter::EPeriodKind::Ticks ||
        answer.Id.Code != code_ || answer.Request != asked_ || days_.empty())
        return;
    const datacenter::THisData data = services_.Center.GetHisData(answer.Id, answer.Request);
    isWaiting_ = false;
    if (isLoaded_ && (askedStart_ != Newest || at_ + 1 < days_.size()))
        TakeOlder(data);
    else
        TakeNewest(data);
}

std::vector<TDeal> TDealFeed::MakeDeals(std::span<const TTickRecord> ticks, bool fromStart) const {
    std::vector<TDeal> deals;
    deals.reserve(ticks.size());
    pages::TDealReader reader(code_.Market);
    if (fromStart) {
        const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(code_);
        reader.Start(0, quote ? quote->PrevOpenInterest : 0);
    } else if (!ticks.empty()) {
        reader.Start(ticks.front());
    }
    for (const TTickRecord& tick : ticks) {
        const std::optional<TDeal> deal = reader.Take(tick);
        if (deal && IsShown(*deal)) deals.push_back(*deal);
    }
    return deals;
}

bool TDealFeed::IsShown(const TDeal& deal) const {
    return !morningOnly_ || code_.Market != MorningMarket ||
           deal.Time % foundation::SecondsPerDay < MorningEnd;
}

void TDealFeed::TakeNewest(const datacenter::THisData& data) {
    const std::vector<TTickRecord>& ticks = data.Ticks;
    first_ = data.Position;
    oldest_ = ticks.empty() ? TTickRecord() : ticks.front();
    deals_ = MakeDeals(ticks, first_ == 0);
    live_ = pages::TDealReader(code_.Market);
    liveDay_ = Day();
    const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(code_);
    if (ticks.empty())
        live_.Start(0, quote ? quote->PrevOpenInterest : 0);
    else
        live_.Start(ticks.back());
    isLoaded_ = true;
    // Trades that were pushed while the answer was on its way.
    if (quote && Sec1900DayStart(quote->Time) == liveDay_) TakeNewTrades(*quote);
    Q_EMIT Loaded();
    if (static_cast<int>(deals_.size()) < pageSize_ && first_ == 0) LoadOlder();
}

void TDealFeed::TakeOlder(const datacenter::THisData& data) {
    std::vector<TTickRecord> ticks = data.Ticks;
    if (askedStart_ == Newest) {
        first_ = data.Position;
    } else {
        // The place behind the last record must be that of the oldest one here.
        if (data.Position != first_ || ticks.empty()) {
            Q_EMIT OlderLoaded(0);
            return;
        }
        first_ -= static_cast<qint32>(ticks.size());
        ticks.push_back(oldest_);
    }
    if (!ticks.empty()) oldest_ = ticks.front();
    const std::vector<TDeal> older = MakeDeals(ticks, first_ == 0);
    deals_.insert(deals_.begin(), older.begin(), older.end());
    Q_EMIT OlderLoaded(static_cast<int>(older.size()));
}

void TDealFeed::TakeQuote(const datacenter::TDailyHQ& change) {
    if (change.Field != datacenter::FieldVolume || change.Code != code_ || !isLoaded_) return;
    const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(code_);
    if (!quote) return;
    const size_t before = deals_.size();
    TakeNewTrades(*quote);
    if (deals_.size() > before) Q_EMIT Traded();
}

void TDealFeed::TakeNewTrades(const datacenter::TQuoteRecord& quote) {
    const TSec1900 day = Sec1900DayStart(quote.Time);
    if (day > liveDay_) {
        // The first trade of a new day is measured from nothing.
        if (!runsOverMidnight_ || quote.Volume < live_.TotalVolume()) live_.Start(0, quote.PrevOpenInterest);
        liveDay_ = day;
    }
    const std::optional<TDeal> deal = live_.Take(datacenter::TickOf(quote));
    if (deal && IsShown(*deal)) deals_.push_back(*deal);
}

}  // namespace details
