#pragma once

#include <QString>

#include <optional>
#include <span>

#include "trading/auto/AutoRecords.h"

/// Prices in whole millionths, so that levels and spreads can be compared exactly.
namespace trading {

constexpr int UnitDecimals = 6;

qint64 ToUnits(double price);
/// Converts a price from a quote record.
qint64 ScaledToUnits(qint32 price, int decimals);
double FromUnits(qint64 price);
/// The price without trailing zeros: 30.5.
QString ShortPriceText(qint64 price);
QString FixedPriceText(qint64 price, int decimals);

/// The prices of a code; 0 if there is no offer or no deal yet.
struct TLivePrices {
    qint64 Bid = 0, Ask = 0, Last = 0;
    quint32 BidVolume = 0, AskVolume = 0;
    int Decimals = 0;
    quint32 Volume = 0;  // of the day

    bool operator==(const TLivePrices&) const = default;
    /// The price at which a position that was opened on this side could be closed now: the best bid or ask.
    qint64 ClosingPrice(EBuySell side) const { return side == EBuySell::Buy ? Bid : Ask; }
};

enum class EPriceState {
    Live,
    Resting,  // a break, closed, or not open yet
    Old,      // older than the opening or than a stall
    Lost,     // no quote server sends them
};

/// The last prices of a code, and whether orders may be based on them.
struct TMarketPrices {
    EPriceState State = EPriceState::Lost;
    TLivePrices Last = {};   // zeros if they are lost
    bool IsTrading = false;  // whether its market is open

    bool IsLive() const { return State == EPriceState::Live; }
};

enum class ELevel { None, Stop, Profit };
/// The level that a position opened on this side has reached at this price. A price of 0 reaches none.
ELevel FindLevel(const TAutoStopRecord& stop, EBuySell side, qint64 price);

/// The value to compare with a spread's thresholds, from the last prices of its legs; nullopt if one of them
/// is missing.
std::optional<qint64> SpreadValue(ESpreadKind kind, std::span<const qint64> prices);
/// Whether a spread with this value opens or closes at this threshold.
bool IsSpreadReached(ESpreadKind kind, qint64 value, double threshold);

}  // namespace trading
