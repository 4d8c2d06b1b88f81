#include "standin/QuoteChanges.h"

#include "datacenter/QuotePrices.h"

namespace standin {

std::vector<TFieldChange> ChangedFields(const datacenter::TQuoteRecord& before,
                                        const datacenter::TQuoteRecord& after) {
    std::vector<TFieldChange> changes;
    const auto compare = [&](int field, auto earlier, auto later) {
        if (earlier != later) changes.emplace_back(static_cast<quint8>(field), static_cast<qint32>(later));
    };
    compare(datacenter::FieldOpen, before.Open, after.Open);
    compare(datacenter::FieldHigh, before.High, after.High);
    compare(datacenter::FieldLow, before.Low, after.Low);
    compare(datacenter::FieldLast, before.Last, after.Last);
    compare(datacenter::FieldAverage, before.Average, after.Average);
    for (int level = 0; level < 5; ++level) {
        // Each of the first five levels has four consecutive fields.
        const int field = datacenter::FieldBid1 + 4 * level;
        compare(field, before.Bid[level].Price, after.Bid[level].Price);
        compare(field + 1, before.Bid[level].Volume, after.Bid[level].Volume);
        compare(field + 2, before.Ask[level].Price, after.Ask[level].Price);
        compare(field + 3, before.Ask[level].Volume, after.Ask[level].Volume);
    }
    compare(datacenter::FieldOpenInterest, before.OpenInterest, after.OpenInterest);
    compare(datacenter::FieldAmount, before.Amount, after.Amount);
    compare(datacenter::FieldLastVolume, before.LastVolume, after.LastVolume);
    compare(datacenter::FieldOuterVolume, before.OuterVolume, after.OuterVolume);
    compare(datacenter::FieldInnerVolume, before.InnerVolume, after.InnerVolume);
    compare(datacenter::FieldState, before.State, after.State);
    compare(datacenter::FieldVolume, before.Volume, after.Volume);
    return changes;
}

}  // namespace standin
