#pragma once

#include <optional>

#include "trading/auto/AutoPrices.h"

/// Checks an order, trigger or spread before it is armed, which means handed to automatic trading.
namespace trading {

/// What a refusal is about, so that the window can move the focus to that field.
enum class EAutoField {
    Account,
    Contract,
    Amount,
    Side,
    Price,
    StopPrice,
    ProfitPrice,
    TriggerPrice,
    Expiry,
    CloseSpread,
};

struct TAutoRefusal {
    QString Text;  // a sentence for the user
    EAutoField Field = EAutoField::Amount;
    int Leg = 0;
};

/// What the checks need to know about accounts and prices.
struct TArmingFacts {
    QStringList Accounts;  // that are logged in
    QDateTime Now;
    std::vector<TMarketPrices> Prices;         // of each leg
    qint64 LowestPrice = 0, HighestPrice = 0;  // limits for the price of an immediate order
};

/// Whether the trigger's price condition is met at this last price. Its start time and expiry are not
/// checked.
bool IsTriggered(const TTriggerRecord& trigger, qint64 last);

/// Returns the first problem; nullopt if the entry may be armed.
std::optional<TAutoRefusal> CheckEntry(const TAutoEntry& entry, const TArmingFacts& facts);

}  // namespace trading
