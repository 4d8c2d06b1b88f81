#pragma once

#include <QString>

#include <optional>
#include <span>

#include "trading/auto/AutoRecords.h"

/// Prices as whole numbers of a millionth, so that levels and spreads compare exactly.
namespace trading {

constexpr int UnitDecimals = 6;

qint64 ToUnits(double price);
/// Of a price as quote records hold it.
qint64 ScaledToUnits(qint32 price, int decimals);
double FromUnits(qint64 price);
/// Without trailing zeros: 30.5.
QString ShortPriceText(qint64 price);
/// With so many decimals.
QString FixedPriceText(qint64 price, int decimals);

/// What a code can be traded at now. 0: nobody offers, or no deal yet.
struct TLivePrices {
    qint64 Bid = 0, Ask = 0, Last = 0;
    quint32 BidVolume = 0, AskVolume = 0;
    int Decimals = 0;
};

/// The value that a spread's thresholds are compared with, from the last prices of its legs; nothing while
/// one of them is missing.
std::optional<qint64> SpreadValue(ESpreadKind kind, std::span<const qint64> prices);
/// Whether a spread with that value opens or closes at the threshold.
bool IsSpreadReached(ESpreadKind kind, qint64 value, double threshold);

}  // namespace trading
