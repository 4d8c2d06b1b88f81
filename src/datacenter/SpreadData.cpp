#include "datacenter/SpreadData.h"

#include "datacenter/QuotePrices.h"

namespace datacenter {

ITLDataInterface* TLDataIntf = nullptr;

bool HasPrice(const TQuoteCode& code, int field, qint64 value) {
    if (code.Market != ArbitrageMarket) return value != 0;
    return TLDataIntf && TLDataIntf->HasPrice(code, field);
}

TQuoteRecord FillSpreadPrices(const TQuoteCode& code, const TQuoteRecord& quote) {
    TQuoteRecord filled = quote;
    if (code.Market != ArbitrageMarket) return filled;
    const auto fill = [&](int field, qint32& price) {
        if (!HasPrice(code, field, price)) price = quote.Last;
    };
    fill(FieldBid1, filled.Bid[0].Price);
    fill(FieldAsk1, filled.Ask[0].Price);
    fill(FieldAverage, filled.Average);
    return filled;
}

}  // namespace datacenter
