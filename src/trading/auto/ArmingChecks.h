#pragma once

#include <optional>

#include "trading/auto/AutoPrices.h"

/// What is looked at before something is armed.
namespace trading {

/// What the refused thing's window has a field for.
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
    OpenSpread,
    CloseSpread,
};

struct TAutoRefusal {
    QString Text;  // a sentence for the user
    EAutoField Field = EAutoField::Amount;
    int Leg = 0;
};

/// The world at that moment.
struct TArmingFacts {
    QStringList Accounts;  // that are logged in
    QDateTime Now;
    std::vector<TMarketPrices> Prices;         // of each leg
    qint64 LowestPrice = 0, HighestPrice = 0;  // that an immediate order may have
};

/// Whether the trigger fires at that last price, its times aside.
bool IsTriggered(const TTriggerRecord& trigger, qint64 last);

/// The first thing that is wrong; nothing when it may be armed.
std::optional<TAutoRefusal> CheckEntry(const TAutoEntry& entry, const TArmingFacts& facts);

}  // namespace trading
