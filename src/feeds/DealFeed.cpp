#include "feeds/DealFeed.h"

#include "datacenter/LiveRecords.h"
#include "datacenter/SessionAxis.h"
#include "datacenter/SpreadData.h"

namespace feeds {

using datacenter::TTickRecord;
using foundation::Sec1900DayStart;
using foundation::TSec1900;
using pages::TDeal;

namespace {

constexpr quint8 WholeDay = 0, Part = 2;
constexpr int MorningMarket = 60;
constexpr quint32 MorningEnd = 10 * 3600 + 30 * 60;

}  // namespace

TDealFeed::TDealFeed(const datacenter::TMarketServices& services, int pageSize, QObject* parent)
    : QObject(parent), services_(services), pageSize_(pageSize), question_(services) {}

void TDealFeed::Clear() {
    question_.Drop();
    code_ = {};
    days_.clear();
    deals_.clear();
    at_ = 0;
    first_ = 0;
    hasNewest_ = isLoaded_ = false;
}

void TDealFeed::Load(const datacenter::TQuoteCode& code) {
    Start(code, false);
}

void TDealFeed::LoadAll(const datacenter::TQuoteCode& code) {
    Start(code, true);
}

void TDealFeed::Start(const datacenter::TQuoteCode& code, bool all) {
    // If the code is the same, its trades stay on screen until the answer comes.
    if (code != code_) Clear();
    code_ = code;
    isAll_ = all;
    days_.clear();
    hasNewest_ = isLoaded_ = false;
    if (!services_.Codes.IsValidCode(code)) return question_.Drop();
    datacenter::TProductTradeTime times;
    services_.Codes.GetProductTradeTime(code, times);
    runsOverMidnight_ = datacenter::TSessionAxis(times).RunsOverMidnight();
    const TSec1900 day = datacenter::GetCurrentDay(times, services_.Center.GetCodeMarketTime(code));
    days_ = datacenter::GetDaysToAsk(times, day);
    at_ = days_.size() - 1;
    AskDay(at_);
}

void TDealFeed::AskDay(size_t at) {
    askedAt_ = at;
    const auto day = static_cast<qint32>(days_[at]);
    question_.Ask(
        {code_, datacenter::EPeriodKind::Ticks, 1},
        isAll_ ? datacenter::THisRequest{WholeDay, day, 0} : datacenter::THisRequest{Part, day, pageSize_});
}

bool TDealFeed::LoadOlder() {
    if (!hasNewest_ || question_.IsWaiting() || !HasOlder()) return false;
    if (first_ > 0) {
        question_.Ask({code_, datacenter::EPeriodKind::Ticks, 1},
                      {Part, static_cast<qint32>(days_[at_]), first_}, std::max(0, first_ - pageSize_));
    } else {
        AskDay(at_ - 1);
    }
    return true;
}

void TDealFeed::TakeHistory(const datacenter::THisEventParam& answer) {
    const std::optional<datacenter::THisData> data = question_.TakeAnswer(answer);
    if (!data) return;
    at_ = askedAt_;
    if (!hasNewest_) {
        // There are no trades on the Monday itself yet, so those of the night session are loaded.
        if (data->Ticks.size() <= 1 && at_ > 0) return AskDay(at_ - 1);
        TakeNewest(*data);
    } else {
        const int count = TakeOlder(*data);
        if (isLoaded_) {
            Q_EMIT OlderLoaded(count);
            return;
        }
    }
    for (const datacenter::TQuoteRecord& missed : question_.TakeMissed(live_.TotalVolume()))
        if (Sec1900DayStart(missed.Time) >= liveDay_) TakeNewTrades(missed);
    if (isAll_ && HasOlder()) {
        LoadOlder();
        return;
    }
    isLoaded_ = true;
    Q_EMIT Loaded();
    if (static_cast<int>(deals_.size()) < pageSize_ && first_ == 0) LoadOlder();
}

std::vector<TDeal> TDealFeed::TakePage(std::vector<TTickRecord> ticks) {
    // The first trade of a Monday follows the last one of the night session, which is loaded later. So the
    // header between them is removed.
    if (first_ == 0 && at_ > 0 && ticks.size() > 1) {
        header_ = ticks.front();
        ticks.erase(ticks.begin());
    }
    std::vector<TDeal> deals;
    if (ticks.empty()) return deals;
    oldest_ = ticks.front();
    deals.reserve(ticks.size());
    pages::TDealReader reader(code_.Market);
    reader.Start(oldest_);
    for (const TTickRecord& tick : std::span(ticks).subspan(1)) {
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
    first_ = isAll_ ? 0 : data.Position;
    deals_ = TakePage(ticks);
    hasNewest_ = true;
    live_ = pages::TDealReader(code_.Market);
    liveDay_ = days_[at_];
    const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(code_);
    if (ticks.size() <= 1 && quote && quote->Time >= days_.front() && quote->Volume > quote->LastVolume)
        question_.TryLater([this] { Start(code_, isAll_); });
    if (ticks.empty())
        live_.Start(0, quote ? quote->PrevOpenInterest : 0);
    else
        live_.Start(ticks.back());
}

int TDealFeed::TakeOlder(const datacenter::THisData& data) {
    std::vector<TTickRecord> ticks = data.Ticks;
    if (question_.Start() < 0) {
        first_ = isAll_ ? 0 : data.Position;
        if (ticks.size() <= 1) ticks = {header_};  // a night session without trades
    } else {
        // The answer must end where the loaded records begin.
        if (data.Position != first_ || ticks.empty()) return 0;
        first_ -= static_cast<qint32>(ticks.size());
    }
    ticks.push_back(oldest_);
    const std::vector<TDeal> older = TakePage(std::move(ticks));
    deals_.insert(deals_.begin(), older.begin(), older.end());
    return static_cast<int>(older.size());
}

void TDealFeed::TakeQuote(const datacenter::TDailyHQ& change) {
    question_.TakeQuote(change);
    if (change.Field != datacenter::FieldVolume || change.Code != code_ || !isLoaded_) return;
    const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(code_);
    if (!quote) return;
    const bool isNewDay = Sec1900DayStart(quote->Time) > std::max(liveDay_, Day());
    const bool goesOn = runsOverMidnight_ && quote->Volume >= live_.TotalVolume();
    if (isAll_ && isNewDay && !goesOn) {
        deals_.clear();
        return LoadAll(code_);
    }
    const size_t before = deals_.size();
    TakeNewTrades(*quote);
    if (deals_.size() > before) Q_EMIT Traded();
}

void TDealFeed::QuotesUpdated() {
    question_.AskAgain();
}

void TDealFeed::TakeNewTrades(const datacenter::TQuoteRecord& quote) {
    const TSec1900 day = Sec1900DayStart(quote.Time);
    if (day > liveDay_) {
        // The volume of a new day starts at zero, but that of a Monday continues from the night session.
        const bool goesOn = runsOverMidnight_ || (days_.size() > 1 && day == Day());
        if (!goesOn || quote.Volume < live_.TotalVolume()) live_.Start(0, quote.PrevOpenInterest);
        liveDay_ = day;
    }
    const std::optional<TDeal> deal =
        live_.Take(datacenter::TickOf(datacenter::FillSpreadPrices(services_.Codes, code_, quote)));
    if (deal && IsShown(*deal)) deals_.push_back(*deal);
}

}  // namespace feeds
