#include "trading/auto/Monitors.h"

#include <algorithm>
#include <limits>

namespace trading {

namespace {

constexpr qint64 Never = std::numeric_limits<qint64>::max();

QString Reached(const QString& price, qint64 value, const QString& level, double at) {
    return QStringLiteral("%1%2到达%3%4")
        .arg(price, ShortPriceText(value), level, ShortPriceText(ToUnits(at)));
}

/// The lots that closing orders leave for the stops of one check, counted once for each position.
class TFreeLots {
public:
    explicit TFreeLots(const TAutoTables& tables) : tables_(tables) {}

    /// Takes the lots of the opening order that can be closed now, and returns how many.
    int Take(TOrderId opening) {
        const TPlacedOrder& order = tables_.Orders().Get(opening).Order;
        const auto [place, isNew] = lots_.try_emplace({order.Account, order.Code, order.BuySell});
        int& free = place->second;
        if (isNew) free = tables_.CountFree(opening);
        const int taken = std::clamp(free, 0, tables_.GetLotsToClose(opening));
        free -= taken;
        return taken;
    }

private:
    const TAutoTables& tables_;
    std::map<std::tuple<QString, QString, EBuySell>, int> lots_;
};

}  // namespace

const TMarketPrices& TPassPrices::Get(int code) {
    if (slots_.size() <= size_t(code)) slots_.resize(code + 1);
    TSlot& slot = slots_[code];
    if (slot.Pass != pass_) slot = {pass_, port_.GetPrices(tables_.Codes()[code].Code)};
    return slot.Prices;
}

std::vector<int> TLevelTable::Find(
    const TAutoTables& tables, int code, const TLivePrices& prices,
    const std::function<void(TEntryId entry, std::vector<TLevel>& levels)>& add) {
    if (codes_.size() <= size_t(code)) codes_.resize(code + 1);
    TCode& known = codes_[code];
    const TAutoTables::TCodeItems& items = tables.Codes()[code];
    if (known.Version != items.Version) {
        known = {items.Version, {}};
        for (const TEntryId entry : items.Entries)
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
    TLivePrices shown = prices;
    for (qint64* const price : {&shown.Bid, &shown.Ask})
        if (*price == 0) *price = prices.Last;
    const std::vector<int> reached =
        levels_.Find(tables, code, shown, [&tables](TEntryId place, std::vector<TLevel>& levels) {
            const TAutoEntry& entry = tables.Entry(place);
            const TOrderId opening = tables.OrderOf(place, 0);
            if (entry.Kind == EAutoKind::Spread || opening == TOrderId::None ||
                tables.GetLotsToClose(opening) == 0)
                return;
            const qint64 stop = ToUnits(entry.Stop.StopLevel()), profit = ToUnits(entry.Stop.ProfitLevel());
            const bool isBought = entry.Legs[0].BuySell == EBuySell::Buy;
            const bool isLow = isBought ? entry.Stop.IsStop : entry.Stop.IsProfit;
            const bool isHigh = isBought ? entry.Stop.IsProfit : entry.Stop.IsStop;
            levels.push_back({isLow ? (isBought ? stop : profit) : -Never,
                              isHigh ? (isBought ? profit : stop) : Never,
                              isBought ? &TLivePrices::Bid : &TLivePrices::Ask, int(opening)});
        });
    tables.SetReached(code, reached);
    TFreeLots free(tables);
    for (const int id : reached) {
        const TOrderId opening{id};
        const TEntryId place = tables.EntryOf(opening);
        const TAutoStopRecord& stop = tables.Entry(place).Stop;
        const EBuySell side = tables.Entry(place).Legs[0].BuySell;
        const qint64 price = prices.ClosingPrice(side);
        const bool isStop = FindLevel(stop, side, shown.ClosingPrice(side)) == ELevel::Stop;
        const auto why = [&](const QString& name, qint64 value) {
            return Reached(name, value, isStop ? QStringLiteral("止损价") : QStringLiteral("获利价"),
                           isStop ? stop.StopLevel() : stop.ProfitLevel());
        };
        if (price == 0 && isStop) sender.WaitForPrice(opening, why(QStringLiteral("最新价"), prices.Last));
        if (price == 0 || !sender.CanSend(place)) continue;
        if (const int quantity = free.Take(opening); quantity > 0)
            sender.Close(
                opening, quantity, price,
                why(side == EBuySell::Buy ? QStringLiteral("叫买价") : QStringLiteral("叫卖价"), price));
        else
            sender.WaitForUser(opening);
    }
}

void TtriggerMonitor::Check(TAutoTables& tables, TAutoSender& sender, int code, const TLivePrices& prices,
                            const QDateTime& now) {
    const std::vector<int> reached =
        levels_.Find(tables, code, prices, [&tables](TEntryId place, std::vector<TLevel>& levels) {
            const TAutoEntry& entry = tables.Entry(place);
            if (entry.Kind != EAutoKind::Trigger || !tables.IsWaiting(place)) return;
            const qint64 at = ToUnits(entry.Trigger.TriggerPrice);
            const bool isBuy = entry.Legs[0].BuySell == EBuySell::Buy;
            TLevel level{-Never, Never, &TLivePrices::Last, int(place)};
            if (entry.Trigger.Kind == ETriggerKind::Auto)
                level.Low = Never;
            else if (entry.Trigger.Kind == (isBuy ? ETriggerKind::BuyLow : ETriggerKind::SellLow))
                level.Low = at;
            else if (entry.Trigger.Kind == (isBuy ? ETriggerKind::BuyHigh : ETriggerKind::SellHigh))
                level.High = at;
            levels.push_back(level);
        });
    for (const int id : reached) {
        const TEntryId place{id};
        const TAutoEntry& entry = tables.Entry(place);
        const TTriggerRecord& trigger = entry.Trigger;
        if ((trigger.HasExpiry && now > trigger.Expiry) || (trigger.HasStart && now < trigger.Start) ||
            !sender.CanSend(place))
            continue;
        const QString why = trigger.Kind == ETriggerKind::Auto
                                ? QStringLiteral("最新价%1").arg(ShortPriceText(prices.Last))
                                : Reached(QStringLiteral("最新价"), prices.Last, QStringLiteral("触发价"),
                                          trigger.TriggerPrice);
        const EBuySell side = entry.Legs[0].BuySell;
        const qint64 offered = prices.ClosingPrice(side), closing = offered > 0 ? offered : prices.Last;
        const ELevel passed = FindLevel(entry.Stop, side, closing);
        if (passed == ELevel::None)
            sender.Open(place, prices.Last, why);
        else
            sender.GiveUp(place, why + QStringLiteral("，但%1已经越过它的%2，一成交就会平仓")
                                           .arg(ShortPriceText(closing), passed == ELevel::Stop
                                                                             ? QStringLiteral("止损价")
                                                                             : QStringLiteral("获利价")));
    }
}

void TMonitorAritrage::Check(const TAutoTables& tables, TSpreadTrader& trader, int code,
                             TPassPrices& prices) {
    const std::vector<TEntryId> entries = tables.Codes()[code].Entries;
    std::vector<qint64> legs;
    for (const TEntryId place : entries) {
        const TAutoEntry& entry = tables.Entry(place);
        if (entry.Kind != EAutoKind::Spread) continue;
        legs.clear();
        for (const int legCode : tables.LegCodes(place)) {
            // One leg's market may be closed while the others are open. Its last price still counts.
            const TMarketPrices& leg = prices.Get(legCode);
            legs.push_back(leg.State == EPriceState::Old ? 0 : leg.Last.Last);
        }
        const TSpreadRecord& spread = entry.Spread;
        const std::optional<qint64> value = SpreadValue(spread.Kind, legs);
        const auto isReached = [&](double threshold) {
            return value && IsSpreadReached(spread.Kind, *value, threshold);
        };
        const auto why = [&](const QString& name, double threshold) {
            return Reached(QStringLiteral("价差"), *value, name, threshold);
        };
        const bool isWaiting = tables.IsWaiting(place), isClosing = isReached(spread.Close());
        // A spread that has passed its closing threshold isn't opened, as it would be closed at once.
        if (isWaiting && !isClosing && isReached(spread.Open()))
            trader.Open(place, why(QStringLiteral("开仓价差"), spread.Open()));
        else if (!isWaiting && isClosing)
            trader.Close(place, why(QStringLiteral("平仓价差"), spread.Close()));
        else if (!isWaiting)
            trader.Advance(place);
    }
}

}  // namespace trading
