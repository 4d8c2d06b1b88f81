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

/// 0: nobody offers, or no deal yet.
struct TLivePrices {
    qint64 Bid = 0, Ask = 0, Last = 0;
    quint32 BidVolume = 0, AskVolume = 0;
    int Decimals = 0;
    quint32 Volume = 0;  // of the day

    bool operator==(const TLivePrices&) const = default;
    /// What a position that was opened on that side would bring: the best bid or ask.
    qint64 ClosingPrice(EBuySell side) const { return side == EBuySell::Buy ? Bid : Ask; }
};

enum class EPriceState {
    Live,
    Resting,  // a break, closed, or not open yet
    Old,      // from before an opening or a stall
    Lost,     // no server tells them
};

/// The last prices of a code, and what they are worth.
struct TMarketPrices {
    EPriceState State = EPriceState::Lost;
    TLivePrices Last = {};   // zeros when they are lost
    bool IsTrading = false;  // its market

    bool IsLive() const { return State == EPriceState::Live; }
};

enum class ELevel { None, Stop, Profit };
/// Which of the levels a position opened on that side has reached at the price. 0 reaches none.
ELevel FindLevel(const TAutoStopRecord& stop, EBuySell side, qint64 price);

/// The value that a spread's thresholds are compared with, from the last prices of its legs; nothing while
/// one of them is missing.
std::optional<qint64> SpreadValue(ESpreadKind kind, std::span<const qint64> prices);
/// Whether a spread with that value opens or closes at the threshold.
bool IsSpreadReached(ESpreadKind kind, qint64 value, double threshold);

}  // namespace trading
