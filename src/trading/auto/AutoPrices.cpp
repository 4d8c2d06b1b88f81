#include "trading/auto/AutoPrices.h"

#include <algorithm>
#include <cmath>

#include "foundation/Texts.h"

namespace trading {

namespace {

constexpr double Unit = 1e6;
constexpr double LargestPrice = 1e9;

}  // namespace

qint64 ToUnits(double price) {
    return std::isfinite(price) ? std::llround(std::clamp(price, -LargestPrice, LargestPrice) * Unit) : 0;
}

qint64 ScaledToUnits(qint32 price, int decimals) {
    qint64 units = price;
    for (int i = decimals; i < UnitDecimals; ++i)
        units *= 10;
    return units;
}

double FromUnits(qint64 price) {
    return double(price) / Unit;
}

QString ShortPriceText(qint64 price) {
    return foundation::ScaledIntToText(price, UnitDecimals, false);
}

QString FixedPriceText(qint64 price, int decimals) {
    return QString::number(FromUnits(price), 'f', decimals);
}

ELevel FindLevel(const TAutoStopRecord& stop, EBuySell side, qint64 price) {
    if (price <= 0) return ELevel::None;
    const int sign = side == EBuySell::Buy ? 1 : -1;
    if (stop.IsStop && sign * price <= sign * ToUnits(stop.StopLevel())) return ELevel::Stop;
    if (stop.IsProfit && sign * price >= sign * ToUnits(stop.ProfitLevel())) return ELevel::Profit;
    return ELevel::None;
}

std::optional<qint64> SpreadValue(ESpreadKind kind, std::span<const qint64> prices) {
    if (prices.size() < 2 || std::ranges::count(prices, 0) > 0) return std::nullopt;
    const qint64 value = prices.size() == 2 ? prices[0] - prices[1] : prices[0] + prices[2] - 2 * prices[1];
    return kind == ESpreadKind::Bull ? value : -value;
}

bool IsSpreadReached(ESpreadKind kind, qint64 value, double threshold) {
    const qint64 level = ToUnits(threshold);
    return kind == ESpreadKind::Bull ? value >= level : value <= level;
}

}  // namespace trading
