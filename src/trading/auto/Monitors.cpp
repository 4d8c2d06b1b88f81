#include "trading/auto/Monitors.h"

#include <algorithm>
#include <limits>

#include "trading/CounterHub.h"

namespace trading {

namespace {

constexpr qint64 Never = std::numeric_limits<qint64>::max();

QString Reached(const QString& price, qint64 value, const QString& level, double at) {
    return QStringLiteral("%1%2到达%3%4")
        .arg(price, ShortPriceText(value), level, ShortPriceText(ToUnits(at)));
}

}  // namespace

const TLivePrices* TPassPrices::Get(int code) {
    if (slots_.size() <= size_t(code)) slots_.resize(code + 1);
    TSlot& slot = slots_[code];
    if (slot.Pass != pass_) slot = {pass_, port_.GetPrices(tables_.Codes()[code].Code)};
    return slot.Prices ? &*slot.Prices : nullptr;
}

std::vector<int> TLevelTable::Find(const TAutoTables& tables, int code, const TLivePrices& prices,
                                   const std::function<void(int entry, std::vector<TLevel>& levels)>& add) {
    if (codes_.size() <= size_t(code)) codes_.resize(code + 1);
    TCode& known = codes_[code];
    const TAutoTables::TCodeItems& items = tables.Codes()[code];
    if (known.Version != items.Version) {
        known = {items.Version, {}};
        for (const int entry : items.Entries)
            add(entry, known.Levels);
    }
    std::vector<int> reached;
    for (const TLevel& level : known.Levels) {
        const qint64 price = prices.*level.Price;
        if (price > 0 && (price <= level.Low || price >= level.High)) reached.push_back(level.Id);
    }
    return reached;
}

void TStopProfitMonitor::Check(TAutoTables& tables, TAutoSender& sender, int code,
                               const TLivePrices& prices) {
    const std::vector<int> reached =
        levels_.Find(tables, code, prices, [&tables](int place, std::vector<TLevel>& levels) {
            const TAutoEntry& entry = tables.Entry(place);
            const int opening = tables.OrderOf(place, 0);
            if (entry.Kind == EAutoKind::Spread || opening < 0 || !tables.IsWatched(place) ||
                tables.ToClose(opening) == 0)
                return;
            const qint64 stop = ToUnits(entry.Stop.StopLevel()), profit = ToUnits(entry.Stop.ProfitLevel());
            const bool isBought = entry.Legs[0].BuySell == EBuySell::Buy;
            const bool isLow = isBought ? entry.Stop.IsStop : entry.Stop.IsProfit;
            const bool isHigh = isBought ? entry.Stop.IsProfit : entry.Stop.IsStop;
            levels.push_back({isLow ? (isBought ? stop : profit) : -Never,
                              isHigh ? (isBought ? profit : stop) : Never,
                              isBought ? &TLivePrices::Bid : &TLivePrices::Ask, opening});
        });
    for (const int opening : reached) {
        const int place = tables.EntryOf(opening);
        if (tables.NotBefore(place) > TCounterHub::Now()) continue;
        const TAutoEntry& entry = tables.Entry(place);
        const bool isBought = entry.Legs[0].BuySell == EBuySell::Buy;
        const qint64 price = isBought ? prices.Bid : prices.Ask, stop = ToUnits(entry.Stop.StopLevel());
        const bool isStop = entry.Stop.IsStop && (isBought ? price <= stop : price >= stop);
        sender.Close(opening, price,
                     Reached(isBought ? QStringLiteral("叫买价") : QStringLiteral("叫卖价"), price,
                             isStop ? QStringLiteral("止损价") : QStringLiteral("获利价"),
                             isStop ? entry.Stop.StopLevel() : entry.Stop.ProfitLevel()));
    }
}

void TtriggerMonitor::Check(TAutoTables& tables, TAutoSender& sender, int code, const TLivePrices& prices,
                            const QDateTime& now) {
    const std::vector<int> reached =
        levels_.Find(tables, code, prices, [&tables](int place, std::vector<TLevel>& levels) {
            const TAutoEntry& entry = tables.Entry(place);
            if (entry.Kind != EAutoKind::Trigger || !tables.IsWaiting(place)) return;
            const qint64 at = ToUnits(entry.Trigger.TriggerPrice);
            const bool isBuy = entry.Legs[0].BuySell == EBuySell::Buy;
            TLevel level{-Never, Never, &TLivePrices::Last, place};
            if (entry.Trigger.Track == ETrack::Auto)
                level.Low = Never;
            else if (entry.Trigger.Track == (isBuy ? ETrack::BuyLow : ETrack::SellLow))
                level.Low = at;
            else if (entry.Trigger.Track == (isBuy ? ETrack::BuyHigh : ETrack::SellHigh))
                level.High = at;
            levels.push_back(level);
        });
    for (const int place : reached) {
        const TTriggerRecord& trigger = tables.Entry(place).Trigger;
        if ((trigger.HasExpiry && now > trigger.Expiry) || (trigger.HasStart && now < trigger.Start) ||
            tables.NotBefore(place) > TCounterHub::Now())
            continue;
        sender.Open(place, {prices.Last},
                    trigger.Track == ETrack::Auto
                        ? QStringLiteral("最新价%1").arg(ShortPriceText(prices.Last))
                        : Reached(QStringLiteral("最新价"), prices.Last, QStringLiteral("触发价"),
                                  trigger.TriggerPrice));
    }
}

void TMonitorAritrage::Check(TAutoTables& tables, TAutoSender& sender, int code, TPassPrices& prices) {
    const std::vector<int> entries = tables.Codes()[code].Entries;
    std::vector<qint64> legs;
    for (const int place : entries) {
        const TAutoEntry& entry = tables.Entry(place);
        if (entry.Kind != EAutoKind::Spread || !tables.IsWatched(place)) continue;
        legs.clear();
        for (const int legCode : tables.LegCodes(place)) {
            const TLivePrices* const live = prices.Get(legCode);
            legs.push_back(live ? live->Last : 0);
        }
        const TSpreadRecord& spread = entry.Spread;
        const std::optional<qint64> value = SpreadValue(spread.Kind, legs);
        const auto isReached = [&](double threshold) {
            return value && IsSpreadReached(spread.Kind, *value, threshold);
        };
        if (tables.IsWaiting(place)) {
            if (isReached(spread.Open()) && tables.NotBefore(place) <= TCounterHub::Now())
                sender.Open(
                    place, legs,
                    Reached(QStringLiteral("价差"), *value, QStringLiteral("开仓价差"), spread.Open()));
            continue;
        }
        std::vector<int> openings;
        for (size_t leg = 0; leg < legs.size(); ++leg)
            if (const int opening = tables.OrderOf(place, int(leg));
                opening >= 0 && tables.Orders().Get(opening).Filled > 0)
                openings.push_back(opening);
        // All legs must have been dealt, at least in part. Once a closing order went out, the others follow
        // at any value, and what is dealt late as well: a leg alone is no spread.
        const bool isClosing =
            std::ranges::any_of(openings, [&](int opening) { return tables.IsClosing(opening); });
        if ((!isClosing && (openings.size() != legs.size() || !isReached(spread.Close()))) ||
            tables.NotBefore(place) > TCounterHub::Now())
            continue;
        const QString why =
            isClosing ? QStringLiteral("价差的其他腿已经平仓")
                      : Reached(QStringLiteral("价差"), *value, QStringLiteral("平仓价差"), spread.Close());
        for (const int opening : openings)
            if (const qint64 price = legs[size_t(tables.LegOf(opening))];
                price > 0 && tables.ToClose(opening) > 0)
                sender.Close(opening, price, why);
    }
}

}  // namespace trading
