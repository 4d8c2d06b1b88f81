#pragma once

#include <vector>

#include "trading/LineRequest.h"
#include "trading/OrderLedger.h"

namespace trading {

/// Closing orders that weren't triggered by a price: those of the user and of his scripts, and those of other
/// programs on the account. While it is unknown how many lots such an order leaves, stops and triggers of the
/// position have to wait. Else they would sell the next lots for those that the user has just sold.
class TOrdersByHand {
public:
    explicit TOrdersByHand(TOrderLedger& ledger) : ledger_(ledger) {}

    /// To be called when the user's order leaves, and with its answer. `clock` is that of `TCounterHub::Now`.
    void NoteSending(const TPlacedOrder& order, qint64 clock);
    void TakeAnswer(const TPlacedOrder& order, const TTradeAnswer& answer, qint64 clock,
                    const QDateTime& now);
    /// Whether an order is under way that closes lots of the position, which was opened with this side.
    bool AreClosing(const QString& account, const QString& code, EBuySell side) const;

private:
    struct TUnderWay {
        TPlacedOrder Order;
        qint64 SentAt;
        qint64 AnsweredAt = 0;              // 0: not yet
        TLedgerId Known = TLedgerId::None;  // the counter's order, if the answer has its number
    };
    bool IsSettled(const TUnderWay& order) const;
    /// Whether a list has come that has the deals of an order that the counter got before this time.
    bool IsListed(const QString& account, qint64 time) const;

    TOrderLedger& ledger_;
    std::vector<TUnderWay> orders_;
};

}  // namespace trading
