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
            QString group = record.Name;  // the name without the month
            while (group.size() > 1 && group.back().isDigit())
                group.chop(1);
            group.truncate(2);
            TCounterCode& code = codes.emplace_back();
            code.Code = record.TradingCode;
            code.Name = record.Name;
            code.Group = group;
            code.Decimals = record.Decimals;
            code.Step = instrument.PriceStep / foundation::PowerOf10(record.Decimals);
        }
    return codes;
}

void TakePrices(TCounterBook& book, const TMarketBook& market, TSec1900 utc) {
    for (int server = 0; server < datacenter::ServerKindCount; ++server)
        for (const TMarketFormula& formula : market.Codes(datacenter::EServerKind(server))) {
            const datacenter::TCodeFileRecord& record = formula.Instrument().Record;
            book.SetQuote(record.TradingCode, formula.Quote(formula.ToMarketTime(utc)));
        }
}

}  // namespace standin
