#include "datacenter/LiveRecords.h"

#include <cstdlib>

namespace datacenter {

namespace {

// Unsigned, because invalid data from a server could overflow.
qint16 Offset(qint32 a, qint32 b) {
    return static_cast<qint16>(static_cast<quint32>(a) - static_cast<quint32>(b));
}

template <typename TRecord>
void TakePrices(TRecord& record, const TQuoteRecord& quote) {
    record.Volume = quote.Volume;
    record.OpenInterest = static_cast<decltype(record.OpenInterest)>(quote.OpenInterest);
    record.Last = quote.Last;
    record.AverageOffset = Offset(quote.Average, quote.Last);
    record.BidOffset = Offset(quote.Last, quote.Bid[0].Price);
    record.AskOffset = Offset(quote.Ask[0].Price, quote.Last);
}

}  // namespace

TTickRecord TickOf(const TQuoteRecord& quote) {
    TTickRecord tick;
    tick.Time = quote.Time;
    TakePrices(tick, quote);
    tick.BidVolume = quote.Bid[0].Volume;
    tick.AskVolume = quote.Ask[0].Volume;
    return tick;
}

TTickRecord TickHeaderOf(const TQuoteRecord& quote) {
    TTickRecord header;
    header.Time = quote.Time;
    header.OpenInterest = static_cast<qint32>(quote.PrevOpenInterest);
    header.Last = quote.PrevSettlement;
    return header;
}

bool AppendTick(std::vector<TTickRecord>& ticks, const TQuoteRecord& quote, bool hasVolumes) {
    const TTickRecord newest = ticks.empty() ? TTickRecord() : ticks.back();
    const bool isNew =
        hasVolumes ? quote.Volume > newest.Volume : ticks.size() < 2 || quote.Last != newest.Last;
    if (!isNew) return false;
    if (ticks.empty()) ticks.push_back(TickHeaderOf(quote));
    ticks.push_back(TickOf(quote));
    return true;
}

void TakeQuote(TMinuteRecord& record, const TQuoteRecord& quote, foundation::TSec1900 minute,
               bool newMinute) {
    if (newMinute) record.SignedVolume = 0;
    if (quote.Volume > record.Volume) {
        const quint32 traded = quote.Volume - record.Volume;
        const qint64 toAsk = std::abs(qint64(quote.Ask[0].Price) - quote.Last);
        const qint64 toBid = std::abs(qint64(quote.Last) - quote.Bid[0].Price);
        const auto before = static_cast<quint32>(record.SignedVolume);
        if (toAsk < toBid) record.SignedVolume = static_cast<qint32>(before + traded);
        if (toBid < toAsk) record.SignedVolume = static_cast<qint32>(before - traded);
    }
    record.Time = minute;
    TakePrices(record, quote);
}

TMinuteRecord MinuteHeaderOf(const TQuoteRecord& quote) {
    TMinuteRecord header;
    header.Last = quote.PrevSettlement;
    return header;
}

/// Whether bid, ask or open interest have changed since the minute was written.
static bool HasMoved(const TMinuteRecord& minute, const TQuoteRecord& quote) {
    TMinuteRecord now;
    TakePrices(now, quote);
    return now.BidOffset != minute.BidOffset || now.AskOffset != minute.AskOffset ||
           now.OpenInterest != minute.OpenInterest;
}

EMinuteChange WriteMinute(std::vector<TMinuteRecord>& minutes, const TQuoteRecord& quote) {
    const foundation::TSec1900 minute = quote.Time - quote.Time % 60;
    const bool hasTrades = !minutes.empty() && minutes.back().Time != 0;
    const TMinuteRecord newest = hasTrades ? minutes.back() : TMinuteRecord();
    // Compares the full time, not only the minute: the next trade of a thinly traded code may come exactly an
    // hour later.
    const bool isNew = minute > newest.Time;
    if (isNew && quote.Volume == newest.Volume && !(hasTrades && HasMoved(newest, quote)) &&
        ((hasTrades && quote.Last == newest.Last) || quote.Volume > 0))
        return EMinuteChange::None;

    if (minutes.empty()) minutes.push_back(MinuteHeaderOf(quote));
    TMinuteRecord record = newest;
    record.Volume = minutes.back().Volume;  // the newest one may be the header
    TakeQuote(record, quote, isNew ? minute : newest.Time, isNew);
    if (!isNew) {
        minutes.back() = record;
        return EMinuteChange::SameMinute;
    }
    minutes.push_back(record);
    return EMinuteChange::NewMinute;
}

}  // namespace datacenter
