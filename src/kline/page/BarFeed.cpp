#include "kline/page/BarFeed.h"

#include "datacenter/SessionAxis.h"
#include "datacenter/TradingTimes.h"
#include "foundation/Log.h"

namespace kline {

using datacenter::EPeriodKind;
using datacenter::TDataID;
using datacenter::THisRequest;
using datacenter::TKLineBar;

namespace {

constexpr int AfterRefusal = 1000;
constexpr int AfterSilence = 20000;
constexpr int DaysWithoutTicks = 5;  // a holiday week is passed over, older days aren't kept

bool IsWholeHistory(const TDataID& id) {
    return id.Kind == EPeriodKind::Year || (id.Kind == EPeriodKind::Month && id.Multiplier > 1);
}

}  // namespace

TBarFeed::TBarFeed(const datacenter::TMarketServices& services, QObject* parent)
    : QObject(parent), services_(services), live_(services.Codes) {
    repeat_.setSingleShot(true);
    connect(&repeat_, &QTimer::timeout, this, &TBarFeed::Send);
}

datacenter::TQuoteRecord TBarFeed::Quote() const {
    const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(id_.Code);
    return quote ? *quote : datacenter::TQuoteRecord();
}

void TBarFeed::Clear() {
    repeat_.stop();
    id_ = baseId_ = {};
    base_.clear();
    Fold();
    waiting_ = EWaiting::Nothing;
    failed_ = hasOlder_ = false;
    reachBack_.reset();
}

void TBarFeed::Load(const TDataID& id, int count, bool force) {
    const bool isSameBase = datacenter::BasePeriod(id) == baseId_;
    id_ = id;
    id_.Multiplier = std::max(id.Multiplier, 1);
    baseId_ = datacenter::BasePeriod(id_);
    wanted_ = count;
    reachBack_.reset();
    if (!force && isSameBase && !failed_ && !(IsWholeHistory(id_) && hasOlder_)) {
        Fold();
        if (IsLoading()) return;
        Q_EMIT Loaded();
        if (const int missing = wanted_ - int(Bars().size()); missing > 0) RequestOlder(missing);
        return;
    }
    base_.clear();
    Fold();
    hasOlder_ = false;
    tickDay_ = 0;
    AskFirst();
}

int TBarFeed::BaseCount(int count) const {
    if (IsWholeHistory(id_)) return -1;
    switch (id_.Kind) {
        case EPeriodKind::Week:
            count *= 5;
            break;
        case EPeriodKind::Month:
            count *= 20;
            break;
        default:
            count *= id_.Multiplier;
    }
    return std::min(count, MaxStep);
}

void TBarFeed::AskFirst() {
    failed_ = false;
    if (baseId_.Kind == EPeriodKind::Ticks) {
        if (!tickDay_) tickDay_ = services_.Center.GetLastTradeDay(id_.Code);
        return Ask(EWaiting::First, {2, qint32(tickDay_), MaxStep}, -1);
    }
    int count = BaseCount(wanted_);
    if (baseId_.Kind != EPeriodKind::Day && count > 0) {
        // Back to the beginning of the day, so that its volume so far is known exactly.
        datacenter::TProductTradeTime times;
        services_.Codes.GetProductTradeTime(id_.Code, times);
        const int minutes = baseId_.Kind == EPeriodKind::MinuteBars ? 1 : 5;
        count = std::clamp(datacenter::TSessionAxis(times).SlotCount() / minutes + 1, count, MaxStep);
    }
    Ask(EWaiting::First, {2, -1, count}, -1);
}

void TBarFeed::AskOlder(int count) {
    if (baseId_.Kind == EPeriodKind::Ticks) {
        if (available_ > 0) {
            // One more tick than is missing: the first one that is held told no more than the volume before
            // it.
            return Ask(EWaiting::Older, {2, qint32(tickDay_), available_ + 1},
                       std::max(available_ - MaxStep, 0));
        }
        tickDay_ =
            datacenter::GetTradingDayStart(services_.Codes, id_.Code, tickDay_ - foundation::SecondsPerDay);
        return Ask(EWaiting::Older, {2, qint32(tickDay_), MaxStep}, -1);
    }
    const int step = BaseCount(count);
    Ask(EWaiting::Older, {2, step < 0 ? 0 : std::max(available_ - step, 0), available_}, -1);
}

void TBarFeed::Ask(EWaiting waiting, const THisRequest& request, qint32 start) {
    waiting_ = waiting;
    request_ = request;
    start_ = start;
    asked_ = Quote();
    repeated_ = false;
    Send();
}

void TBarFeed::Send() {
    const bool isRefused = services_.Center.RequestHisData(this, baseId_, request_, start_) ==
                           datacenter::ERequestResult::Refused;
    if (!isRefused) return repeat_.start(AfterSilence);
    if (std::exchange(repeated_, true)) return Fail();
    repeat_.start(AfterRefusal);
}

// The answer is still taken when it comes after all.
void TBarFeed::Fail() {
    const bool isFirst = IsLoading();
    waiting_ = EWaiting::Nothing;
    failed_ = isFirst;
    if (isFirst) Q_EMIT Loaded();
    if (reachBack_ && !isFirst) {
        reachBack_.reset();
        Q_EMIT ReachedTime();
    }
}

void TBarFeed::QuotesUpdated() {
    if (failed_ && !id_.Code.IsEmpty()) return AskFirst();
    // The answer may have gone down with the connection. A request that still waits is refused, which is
    // fine.
    if (IsWaiting()) services_.Center.RequestHisData(this, baseId_, request_, start_);
    TakeQuote();
}

void TBarFeed::TakeHistory(const datacenter::THisEventParam& answer) {
    if (waiting_ == EWaiting::Nothing && !failed_) return;
    if (answer.Id.Code != baseId_.Code || datacenter::BasePeriod(answer.Id) != baseId_ ||
        answer.Request != request_)
        return;

    datacenter::THisData data = services_.Center.GetHisData(baseId_, request_);
    const bool isTicks = baseId_.Kind == EPeriodKind::Ticks;
    const int records = int(isTicks ? data.Ticks.size() : data.Bars.size());
    // The first of the members of a spread, without the others.
    if (records == 0 && baseId_.Code.Market == datacenter::ArbitrageMarket && answer.Requester) return;
    repeat_.stop();

    const bool isNewest = isTicks ? start_ == -1 : request_.From == -1;
    available_ = std::max(isNewest ? data.Position : data.Position - records, 0);
    hasOlder_ = records > 0 && available_ > 1;
    if (isTicks) hasOlder_ = records > 0;  // the day before
    std::vector<TKLineBar> bars = isTicks ? datacenter::MakeSecondBars(data.Ticks) : std::move(data.Bars);
    for (TKLineBar& bar : bars) {
        bar.High = std::max({bar.High, bar.Open, bar.Close});
        bar.Low = std::min({bar.Low, bar.Open, bar.Close});
    }
    const quint32 tickVolume = data.Ticks.empty() ? 0 : data.Ticks.back().Volume;
    const EWaiting waited = std::exchange(waiting_, EWaiting::Nothing);
    failed_ = false;
    if (waited != EWaiting::Older)
        TakeFirst(std::move(bars), isTicks ? std::optional(tickVolume) : std::nullopt);
    else
        Extend(std::move(bars));
}

void TBarFeed::TakeFirst(std::vector<TKLineBar> bars, std::optional<quint32> heldVolume) {
    // Before the first trade of a day, and on holidays, seconds come from the day before.
    if (bars.empty() && heldVolume && daysWithoutTicks_++ < DaysWithoutTicks) {
        tickDay_ =
            datacenter::GetTradingDayStart(services_.Codes, id_.Code, tickDay_ - foundation::SecondsPerDay);
        return AskFirst();
    }
    daysWithoutTicks_ = 0;
    base_ = std::move(bars);
    const datacenter::TQuoteRecord now = Quote();
    live_.Start(baseId_, base_,
                heldVolume ? *heldVolume : datacenter::TLiveBars::HeldVolume(base_, asked_, now), now);
    live_.Take(base_, now);
    Fold();
    Q_EMIT Loaded();
    if (const int missing = wanted_ - int(Bars().size()); missing > 0) RequestOlder(missing);
}

void TBarFeed::Extend(std::vector<TKLineBar> older) {
    if (!base_.empty()) {
        // A second may have ended in the one block and begun in the other.
        if (baseId_.Kind == EPeriodKind::Ticks && !older.empty() && older.back().Time == base_.front().Time) {
            datacenter::FoldBar(services_.Codes, baseId_, older, base_.front());
            base_.erase(base_.begin());
        } else {
            const quint32 oldest = base_.front().Time;
            std::erase_if(older, [oldest](const TKLineBar& bar) { return bar.Time >= oldest; });
        }
    }
    if (older.empty() && baseId_.Kind == EPeriodKind::Ticks && daysWithoutTicks_++ < DaysWithoutTicks) {
        hasOlder_ = true;
        return AskOlder(MaxStep);
    }
    daysWithoutTicks_ = 0;
    hasOlder_ = hasOlder_ && !older.empty();
    const size_t room = size_t(std::max(MaxBars - int(base_.size()), 0));
    const size_t surplus = older.size() > room ? older.size() - room : 0;
    base_.insert(base_.begin(), older.begin() + ptrdiff_t(surplus), older.end());
    Fold();
    Q_EMIT Extended();
    if (reachBack_)
        ContinueReachingBack();
    else if (const int missing = wanted_ - int(Bars().size()); missing > 0 && !older.empty())
        RequestOlder(missing);
}

int TBarFeed::RequestOlder(int count) {
    if (count <= 0 || IsWaiting() || !HasOlder() || int(base_.size()) >= MaxScrolled) return 0;
    if (baseId_.Kind != EPeriodKind::Ticks) {
        const int perBar = std::max(BaseCount(1), 1);
        count = std::min(count, (available_ + perBar - 1) / perBar);
    }
    AskOlder(count);
    return count;
}

void TBarFeed::ReachBack(quint32 time) {
    reachBack_ = time;
    if (!IsWaiting()) ContinueReachingBack();
}

void TBarFeed::ContinueReachingBack() {
    if (!base_.empty() && base_.front().Time > *reachBack_ && HasOlder()) return AskOlder(MaxStep);
    reachBack_.reset();
    Q_EMIT ReachedTime();
}

void TBarFeed::TakeQuote() {
    if (IsLoading() || failed_ || id_.Code.IsEmpty()) return;
    if (!live_.Take(base_, Quote())) return;
    if (int(base_.size()) > MaxBars) {
        base_.erase(base_.begin(), base_.begin() + MaxBars / 40);
        Fold();
        Q_EMIT Extended();
        return;
    }
    Q_EMIT Grown(folded_.FoldEnd(services_.Codes, base_));
}

void TBarFeed::Fold() {
    folded_.Fold(services_.Codes, id_, base_);
}

}  // namespace kline
