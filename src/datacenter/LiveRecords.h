#pragma once

#include <vector>

#include "datacenter/Records.h"
#include "foundation/Times.h"

/// How ticks and minutes come from quotes: the same records as the server's history has.
namespace datacenter {

/// What the quote's last trade looks like as a tick.
TTickRecord TickOf(const TQuoteRecord& quote);
/// The record in front of a day's ticks, which is no trade.
TTickRecord TickHeaderOf(const TQuoteRecord& quote);
/// Appends the trade, behind a header when there are none yet. False when the quote shows no new trade; of a
/// code without volumes, no new price.
bool AppendTick(std::vector<TTickRecord>& ticks, const TQuoteRecord& quote, bool hasVolumes = true);

/// Takes the quote into the record of a minute. `record` holds what was known before: that minute itself, or
/// with `newMinute` the one before it. Volume that traded nearer the ask counts up, nearer the bid down.
void TakeQuote(TMinuteRecord& record, const TQuoteRecord& quote, foundation::TSec1900 minute, bool newMinute);
/// The record in front of a day's minutes; its price is the one that the day is compared with.
TMinuteRecord MinuteHeaderOf(const TQuoteRecord& quote);

enum class EMinuteChange { None, SameMinute, NewMinute };
/// Brings a day's minutes up to date, behind a header when there are none yet. After the
/// first trade a minute begins with any change, before it with a price where no volumes are known.
EMinuteChange WriteMinute(std::vector<TMinuteRecord>& minutes, const TQuoteRecord& quote);

}  // namespace datacenter
