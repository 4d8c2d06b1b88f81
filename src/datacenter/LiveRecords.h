#pragma once

#include <optional>
#include <vector>

#include "datacenter/Records.h"
#include "foundation/Times.h"

/// Makes ticks and minutes from quotes, in the same form as the server's history.
namespace datacenter {

/// The best bid and ask of a tick or minute. At a price limit, one of them is missing. Records only have
/// 16-bit differences from the last price, so that a missing price looks like a price of 0. Only a spread can
/// have that price, and always has both. In a tick, a volume shows that the price isn't missing.
template <typename TRecord>
std::optional<qint32> BidOf(const TRecord& record, bool isSpread) {
    bool isThere = isSpread;
    if constexpr (requires { record.BidVolume; }) isThere |= record.BidVolume != 0;
    if (!isThere && record.BidOffset == static_cast<qint16>(record.Last)) return std::nullopt;
    return record.Last - record.BidOffset;
}
template <typename TRecord>
std::optional<qint32> AskOf(const TRecord& record, bool isSpread) {
    bool isThere = isSpread;
    if constexpr (requires { record.AskVolume; }) isThere |= record.AskVolume != 0;
    if (!isThere && record.AskOffset == static_cast<qint16>(0U - static_cast<quint32>(record.Last)))
        return std::nullopt;
    return record.Last + record.AskOffset;
}

/// The quote's last trade as a tick.
TTickRecord TickOf(const TQuoteRecord& quote);
/// The header in front of a day's ticks. It is no trade.
TTickRecord TickHeaderOf(const TQuoteRecord& quote);
/// Appends the quote's trade, after a header if the list is empty. Returns false if there is no new trade,
/// or, for a code without volumes, no new price.
bool AppendTick(std::vector<TTickRecord>& ticks, const TQuoteRecord& quote, bool hasVolumes = true);

/// Updates the record of a minute from the quote. Before the call, `record` must hold that minute, or with
/// `newMinute` the one before. Volume traded nearer the ask is added to `SignedVolume`, volume nearer the bid
/// is subtracted.
void TakeQuote(TMinuteRecord& record, const TQuoteRecord& quote, foundation::TSec1900 minute, bool newMinute);
/// The header in front of a day's minutes. Its price is the previous settlement.
TMinuteRecord MinuteHeaderOf(const TQuoteRecord& quote);

enum class EMinuteChange { None, SameMinute, NewMinute };
/// Updates a day's minutes from the quote, after a header if the list is empty. A new minute begins with a
/// trade, after the first one also with a change of bid, ask or open interest. If the quote has no volume, a
/// new price counts as a trade.
EMinuteChange WriteMinute(std::vector<TMinuteRecord>& minutes, const TQuoteRecord& quote);

}  // namespace datacenter
