#include "datacenter/SpreadData.h"

#include "datacenter/CodeHandler.h"
#include "datacenter/QuotePrices.h"

namespace datacenter {

TQuoteRecord FillSpreadPrices(const TCodeHandler& codes, const TQuoteCode& code, const TQuoteRecord& quote) {
    TQuoteRecord filled = quote;
    if (code.Market != ArbitrageMarket) return filled;
    const auto fill = [&](int field, qint32& price) {
        if (!codes.HasPrice(code, field, price)) price = quote.Last;
    };
    fill(FieldBid1, filled.Bid[0].Price);
    fill(FieldAsk1, filled.Ask[0].Price);
    fill(FieldAverage, filled.Average);
    return filled;
}

}  // namespace datacenter
