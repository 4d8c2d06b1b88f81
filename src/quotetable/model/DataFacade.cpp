#include "quotetable/model/DataFacade.h"

namespace quotetable {

bool TDataFacade::IsCodeGone(const TPriceCode& code) const {
    if (code.IsEmpty()) return true;
    if (IsValidCode(code)) return false;
    // `TLDataIntf` provides the user's spreads, and may be set after the quote table has opened.
    if (code.Code.Market == datacenter::ArbitrageMarket && !Codes().TLDataIntf) return false;
    return Codes().IsMarketTableLoaded(code.Code.Market);
}

std::vector<int> TDataFacade::GetListedMarkets() const {
    std::vector<int> markets;
    for (int i = 0; i < Codes().GetMarketCount(); ++i) {
        const int market = Codes().GetEnabledMarketId(i);
        if (market >= 0 && market != datacenter::ArbitrageMarket && Codes().IsMarketUsed(market))
            markets.push_back(market);
    }
    return markets;
}

int TDataFacade::GetMarketKind(int market) const {
    constexpr int kindShift = 6;  // the market's kind is in the top two bits
    return market < 0 || !Codes().IsMarketUsed(market) ? 0 : Codes().GetMarketKind(market) >> kindShift;
}

std::vector<int> TDataFacade::GetSubMarketIds(int market) const {
    if (market < 0 || market == datacenter::NoMarket) return {};
    std::vector<int> ids = Codes().GetSubMarketIds(market);
    std::erase_if(ids, [](int id) { return id < 0 || id >= AllSubMarkets; });
    return ids;
}

QStringList TDataFacade::GetSubMarketNames(int market) const {
    QStringList names;
    for (const int id : GetSubMarketIds(market))
        names += Codes().GetSubMarketName(market, id);
    return names;
}

QString TDataFacade::FormatCodeName(QStringView code, const QString& name) {
    constexpr int codeWidth = 7;
    return code.trimmed().toString().leftJustified(codeWidth) + QLatin1Char(' ') + name.trimmed();
}

}  // namespace quotetable
