#include "trading/auto/ArmingChecks.h"

namespace trading {

namespace {

using TProblem = std::optional<TAutoRefusal>;

constexpr int MaxQuantity = 0xFFFF;

TProblem CheckLegs(const TAutoEntry& entry, const TArmingFacts& facts) {
    if (facts.Accounts.isEmpty()) return {{QStringLiteral("请先登录交易帐户"), EAutoField::Account}};
    const size_t legs = entry.Legs.size();
    if (entry.Kind == EAutoKind::Spread ? legs < 2 || legs > 3 : legs != 1)
        return {{QStringLiteral("请选择合约"), EAutoField::Contract}};
    for (int i = 0; i < int(legs); ++i) {
        const TAutoOrderRecord& leg = entry.Legs[size_t(i)];
        if (!leg.Account.isEmpty() && !facts.Accounts.contains(leg.Account))
            return {{QStringLiteral("帐户“%1”没有登录").arg(leg.Account), EAutoField::Account, i}};
        if (leg.TradeCode.isEmpty()) return {{QStringLiteral("请选择合约"), EAutoField::Contract, i}};
        if (leg.QuoteCode.IsEmpty())
            return {{QStringLiteral("合约“%1”没有行情，不能自动交易").arg(leg.TradeCode),
                     EAutoField::Contract, i}};
        if (leg.Amount <= 0 || leg.Amount > MaxQuantity)
            return {{QStringLiteral("商品数量不正确"), EAutoField::Amount, i}};
        if (leg.BuySell == EBuySell::None || leg.OpenClose == EOpenClose::None)
            return {{QStringLiteral("请选择买卖和开平"), EAutoField::Side, i}};
    }
    return {};
}

TProblem CheckOrder(const TAutoEntry& entry, const TArmingFacts& facts) {
    const qint64 price = ToUnits(entry.Price.OrderPrice());
    if (ToUnits(entry.Price.Price) <= 0 || price <= 0)
        return {
            {entry.Price.IsBidAsk ? QStringLiteral("现在没有可用的委托价格") : QStringLiteral("请填写价格"),
             EAutoField::Price}};
    if (!entry.Price.IsBidAsk && (price < facts.LowestPrice || price > facts.HighestPrice))
        return {{QStringLiteral("价格超出涨跌停板限制"), EAutoField::Price}};
    return {};
}

TProblem CheckTrigger(const TAutoEntry& entry, const TArmingFacts& facts) {
    const TTriggerRecord& trigger = entry.Trigger;
    const bool isBuy = entry.Legs[0].BuySell == EBuySell::Buy;
    const bool isBuyTrack = trigger.Kind == ETriggerKind::BuyLow || trigger.Kind == ETriggerKind::BuyHigh;
    if (trigger.Kind != ETriggerKind::Auto && isBuyTrack != isBuy)
        return {{QStringLiteral("触发类型和买卖方向不符"), EAutoField::Side}};
    if (trigger.Kind != ETriggerKind::Auto && ToUnits(trigger.TriggerPrice) <= 0)
        return {{QStringLiteral("请填写触发价格"), EAutoField::TriggerPrice}};
    if (trigger.HasExpiry && trigger.Expiry <= facts.Now)
        return {{QStringLiteral("过期时间已经过去"), EAutoField::Expiry}};
    if (trigger.HasExpiry && trigger.HasStart && trigger.Expiry <= trigger.Start)
        return {{QStringLiteral("过期时间必须晚于触发时间"), EAutoField::Expiry}};
    return {};
}

TProblem CheckSpread(const TAutoEntry& entry, const TArmingFacts& facts) {
    const std::vector<TAutoOrderRecord>& legs = entry.Legs;
    const bool isButterfly = legs.size() == 3;
    if (legs[0].Amount != legs.back().Amount)
        return {{isButterfly ? QStringLiteral("商品A和商品C数量不相等！")
                             : QStringLiteral("商品A和商品B数量不相等！"),
                 EAutoField::Amount}};
    if (isButterfly && legs[1].Amount != 2 * legs[0].Amount)
        return {{QStringLiteral("商品B的数量应等于商品A与商品C数量之和！"), EAutoField::Amount, 1}};
    const bool isBull = entry.Spread.Kind == ESpreadKind::Bull;
    const qint64 open = ToUnits(entry.Spread.Open()), close = ToUnits(entry.Spread.Close());
    if (isBull && close <= open)
        return {
            {QStringLiteral("多头平仓价差必须大于开仓价差，否则一开仓就会平仓！"), EAutoField::CloseSpread}};
    if (!isBull && close >= open)
        return {
            {QStringLiteral("空头平仓价差必须小于开仓价差，否则一开仓就会平仓！"), EAutoField::CloseSpread}};
    std::vector<qint64> prices;
    for (const TMarketPrices& leg : facts.Prices)
        prices.push_back(leg.Last.Last);
    if (const std::optional<qint64> value = SpreadValue(entry.Spread.Kind, prices);
        value && IsSpreadReached(entry.Spread.Kind, *value, entry.Spread.Close()))
        return {{QStringLiteral("现在的价差是 %1，已经到达平仓价差，一开仓就会平仓！")
                     .arg(ShortPriceText(*value)),
                 EAutoField::CloseSpread}};
    return {};
}

/// Checks the stop and profit level against the order's price, and against the price at which the position
/// could be closed now.
TProblem CheckLevels(const TAutoEntry& entry, const TLivePrices& prices) {
    const TAutoStopRecord& stop = entry.Stop;
    if (!stop.IsStop && !stop.IsProfit) return {};
    const TAutoOrderRecord& leg = entry.Legs[0];
    if (leg.OpenClose != EOpenClose::Open)
        return {{QStringLiteral("平仓委托不能设置止损和获利"), EAutoField::StopPrice}};
    const bool isBuy = leg.BuySell == EBuySell::Buy;
    const auto isBeyond = [isBuy](qint64 level, qint64 price) {
        return isBuy ? level > price : level < price;
    };
    const bool isOrder = entry.Kind == EAutoKind::Order;
    const bool isNow = isOrder || IsTriggered(entry.Trigger, prices.Last);
    const auto [order, name] = isOrder
                                   ? std::pair(ToUnits(entry.Price.OrderPrice()), QStringLiteral("委托价"))
                               : entry.Trigger.Kind == ETriggerKind::Auto
                                   ? std::pair(prices.Last, QStringLiteral("最新价"))
                                   : std::pair(ToUnits(entry.Trigger.TriggerPrice), QStringLiteral("触发价"));
    const qint64 offered = prices.ClosingPrice(leg.BuySell);
    const qint64 best = !isNow ? 0 : offered > 0 ? offered : prices.Last;
    const qint64 stopLevel = ToUnits(stop.StopLevel()), profitLevel = ToUnits(stop.ProfitLevel());
    if (stop.IsStop && stopLevel <= 0)
        return {{QStringLiteral("止损价和获利价必须大于0"), EAutoField::StopPrice}};
    if (stop.IsProfit && profitLevel <= 0)
        return {{QStringLiteral("止损价和获利价必须大于0"), EAutoField::ProfitPrice}};
    if (order > 0 && stop.IsStop && !isBeyond(order, stopLevel))
        return {
            {(isBuy ? QStringLiteral("买入的止损价必须低于") : QStringLiteral("卖出的止损价必须高于")) + name,
             EAutoField::StopPrice}};
    if (best > 0 && stop.IsStop && !isBeyond(best, stopLevel))
        return {{isBuy ? QStringLiteral("止损价必须低于现在的叫买价，否则会马上平仓")
                       : QStringLiteral("止损价必须高于现在的叫卖价，否则会马上平仓"),
                 EAutoField::StopPrice}};
    if (order > 0 && stop.IsProfit && !isBeyond(profitLevel, order))
        return {
            {(isBuy ? QStringLiteral("买入的获利价必须高于") : QStringLiteral("卖出的获利价必须低于")) + name,
             EAutoField::ProfitPrice}};
    if (!isOrder && best > 0 && stop.IsProfit && !isBeyond(profitLevel, best))
        return {{QStringLiteral("现在的价格已经到达获利价，一成交就会平仓"), EAutoField::ProfitPrice}};
    return {};
}

}  // namespace

bool IsTriggered(const TTriggerRecord& trigger, qint64 last) {
    const qint64 at = ToUnits(trigger.TriggerPrice);
    if (last <= 0) return false;
    if (trigger.Kind == ETriggerKind::Auto) return true;
    return trigger.Kind == ETriggerKind::BuyLow || trigger.Kind == ETriggerKind::SellLow ? last <= at
                                                                                         : last >= at;
}

std::optional<TAutoRefusal> CheckEntry(const TAutoEntry& entry, const TArmingFacts& facts) {
    if (const TProblem problem = CheckLegs(entry, facts)) return problem;
    const TProblem problem = entry.Kind == EAutoKind::Spread    ? CheckSpread(entry, facts)
                             : entry.Kind == EAutoKind::Trigger ? CheckTrigger(entry, facts)
                                                                : CheckOrder(entry, facts);
    if (problem || entry.Kind == EAutoKind::Spread) return problem;
    return CheckLevels(entry, facts.Prices[0].Last);
}

}  // namespace trading
