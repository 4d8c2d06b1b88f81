#include "standin/counter/CounterCodes.h"

#include "foundation/Texts.h"

namespace standin {

std::vector<TCounterCode> CodesOf(const TMarketBook& market) {
    std::vector<TCounterCode> codes;
    for (int server = 0; server < datacenter::ServerKindCount; ++server)
        for (const TMarketFormula& formula : market.Codes(datacenter::EServerKind(server))) {
            const TInstrument& instrument = formula.Instrument();
            const datacenter::TCodeFileRecord& record = instrument.Record;
            if (record.TradingCode.isEmpty() || record.TradingCode[0].isDigit()) continue;
            QString group = record.Name;
            while (group.size() > 2)
                group.chop(1);
            codes.push_back({record.TradingCode, record.Name, group, record.Decimals,
                             instrument.PriceStep / foundation::PowerOf10(record.Decimals)});
        }
    return codes;
}

void TakePrices(TCounterBook& book, const TMarketBook& market, TSec1900 utc) {
    for (int server = 0; server < datacenter::ServerKindCount; ++server)
        for (const TMarketFormula& formula : market.Codes(datacenter::EServerKind(server))) {
            const datacenter::TCodeFileRecord& record = formula.Instrument().Record;
            const datacenter::TQuoteRecord quote = formula.Quote(formula.ToMarketTime(utc));
            const double unit = foundation::PowerOf10(record.Decimals);
            book.SetPrices(record.TradingCode, quote.Bid[0].Price / unit, quote.Ask[0].Price / unit);
        }
}

}  // namespace standin
