#include "feeds/BarFeed.h"

#include <QTimer>

#include "datacenter/SessionAxis.h"
#include "datacenter/TradingTimes.h"

namespace feeds {

using datacenter::EPeriodKind;
using datacenter::TDataID;
using datacenter::THisRequest;
using datacenter::TKLineBar;

namespace {

constexpr int DaysWithoutTicks = 7;  // enough for the longest holidays; ticks of older days aren't kept

bool IsWholeHistory(const TDataID& id) {
    return id.Kind == EPeriodKind::Year || (id.Kind == EPeriodKind::Month && id.Multiplier > 1);
}

}  // namespace

TBarFeed::TBarFeed(const datacenter::TMarketServices& services, QObject* parent)
    : QObject(parent), services_(services), live_(services.Codes), question_(services) {}

bool TBarFeed::IsLoading() const {
    return IsWaiting() && !isOlder_ && services_.Codes.IsValidCode(id_.Code);
}

datacenter::TQuoteRecord TBarFeed::Quote() const {
    const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(id_.Code);
    return quote ? *quote : datacenter::TQuoteRecord();
}

datacenter::TProductTradeTime TBarFeed::TradeTimes() const {
    datacenter::TProductTradeTime times;
    services_.Codes.GetProductTradeTime(id_.Code, times);
    return times;
}

void TBarFeed::Clear() {
    question_.Drop();
    id_ = baseId_ = {};
    base_.clear();
    Fold();
    hasOlder_ = false;
    reachBack_.reset();
}

void TBarFeed::Load(const TDataID& id, int count, bool force) {
    const bool isSameBase = datacenter::BasePeriod(id) == baseId_;
    id_ = id;
    id_.Multiplier = std::max(id.Multiplier, 1);
    baseId_ = datacenter::BasePeriod(id_);
    wanted_ = count;
    reachBack_.reset();
    if (!force && isSameBase && !(IsWholeHistory(id_) && hasOlder_)) {
        Fold();
        Prioritize();
        if (IsLoading()) return;
        Q_EMIT Loaded();
        if (const int missing = wanted_ - int(Bars().size()); missing > 0) RequestOlder(missing);
        return;
    }
    base_.clear();
    Fold();
    hasOlder_ = false;
    tickDay_ = 0;
    daysWithoutTicks_ = 0;
    AskFirst();
    if (!IsLoading()) Q_EMIT Loaded();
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
    if (baseId_.Kind == EPeriodKind::Ticks) {
        if (!tickDay_) tickDay_ = services_.Center.GetLastTradeDay(id_.Code);
        return Ask(false, {2, qint32(tickDay_), MaxStep}, -1);
    }
    int count = BaseCount(wanted_);
    if (baseId_.Kind != EPeriodKind::Day && count > 0) {
        // Requests the whole day, so that its volume so far is known exactly.
        const int minutes = baseId_.Kind == EPeriodKind::MinuteBars ? 1 : 5;
        count = std::clamp(datacenter::TSessionAxis(TradeTimes()).SlotCount() / minutes + 1, count, MaxStep);
    }
    Ask(false, {2, -1, count}, -1);
}

void TBarFeed::AskOlder(int count) {
    if (baseId_.Kind == EPeriodKind::Ticks) {
        if (available_ > 0) {
            // Includes the oldest tick that is loaded. So far it only gave the volume before the next one;
            // now it becomes a trade.
            return Ask(true, {2, qint32(tickDay_), available_ + 1}, std::max(available_ - MaxStep, 0));
        }
        tickDay_ =
            datacenter::GetTradingDayStart(services_.Codes, id_.Code, tickDay_ - foundation::SecondsPerDay);
        return Ask(true, {2, qint32(tickDay_), MaxStep}, -1);
    }
    const int step = BaseCount(count);
    Ask(true, {2, step < 0 ? 0 : std::max(available_ - step, 0), available_}, -1);
}

void TBarFeed::Ask(bool older, const THisRequest& request, qint32 start) {
    isOlder_ = older;
    question_.Ask(baseId_, request, start);
}

void TBarFeed::QuotesUpdated() {
    question_.AskAgain();
    Follow();
}

void TBarFeed::TakeHistory(const datacenter::THisEventParam& answer) {
    std::optional<datacenter::THisData> data = question_.TakeAnswer(answer);
    if (!data) return;
    const bool isTicks = baseId_.Kind == EPeriodKind::Ticks;
    const int records = int(isTicks ? data->Ticks.size() : data->Bars.size());
    const bool isNewest = isTicks ? question_.Start() == -1 : question_.Request().From == -1;
    available_ = std::max(isNewest ? data->Position : data->Position - records, 0);
    hasOlder_ = records > 0 && (isTicks || available_ > 1);  // ticks continue with the day before
    if (isOlder_ && !isTicks && records == 0)
        question_.TryLater([this, request = question_.Request()] { Ask(true, request, -1); });
    std::vector<TKLineBar> bars =
        isTicks ? datacenter::MakeSecondBars(data->Ticks, services_.Codes.GetPriceDecimals(id_.Code))
                : std::move(data->Bars);
    for (TKLineBar& bar : bars) {
        bar.High = std::max({bar.High, bar.Open, bar.Close});
        bar.Low = std::min({bar.Low, bar.Open, bar.Close});
    }
    const quint32 tickVolume = data->Ticks.empty() ? 0 : data->Ticks.back().Volume;
    if (isOlder_)
        Extend(std::move(bars));
    else
        TakeFirst(std::move(bars), isTicks ? std::optional(tickVolume) : std::nullopt);
}

void TBarFeed::TakeFirst(std::vector<TKLineBar> bars, std::optional<quint32> heldVolume) {
    // There are no ticks before the first trade of a day and on holidays: those of the day before are loaded.
    if (bars.empty() && heldVolume && daysWithoutTicks_++ < DaysWithoutTicks) {
        tickDay_ =
            datacenter::GetTradingDayStart(services_.Codes, id_.Code, tickDay_ - foundation::SecondsPerDay);
        return AskFirst();
    }
    daysWithoutTicks_ = 0;
    if (bars.empty() && !heldVolume) question_.TryLater([this] { AskFirst(); });
    base_ = std::move(bars);
    // Until the Monday begins, servers store the night session before it under the Saturday.
    if (baseId_.Kind == EPeriodKind::Day && !base_.empty())
        base_.back().Time = datacenter::GetTradingDayOf(TradeTimes(), base_.back().Time);
    const datacenter::TQuoteRecord now = Quote();
    const quint32 held = heldVolume && !base_.empty()
                             ? *heldVolume
                             : live_.HeldVolume(baseId_.Code, base_, question_.Quote(), now);
    live_.Start(baseId_, base_, held, now);
    for (const datacenter::TQuoteRecord& quote : question_.TakeMissed(held))
        live_.Take(base_, quote);
    Fold();
    Q_EMIT Loaded();
    if (reachBack_ && !IsWaiting())
        ContinueReachingBack();
    else if (const int missing = wanted_ - int(Bars().size()); missing > 0)
        RequestOlder(missing);
}

void TBarFeed::Extend(std::vector<TKLineBar> older) {
    if (!base_.empty()) {
        // The same second may be in both blocks.
        if (baseId_.Kind == EPeriodKind::Ticks && !older.empty() && older.back().Time == base_.front().Time) {
            datacenter::TFoldTotals totals{double(older.back().Average) * older.back().Volume,
                                           datacenter::ReadAmount(older.back().Amount)};
            datacenter::FoldBar(services_.Codes, baseId_, older, base_.front(), totals);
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

void TBarFeed::TakeQuote(const datacenter::TDailyHQ& change) {
    if (change.Code != id_.Code) return;
    question_.TakeQuote(change);
    Follow();
}

void TBarFeed::Follow() {
    if (IsLoading() || id_.Code.IsEmpty()) return;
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

}  // namespace feeds
