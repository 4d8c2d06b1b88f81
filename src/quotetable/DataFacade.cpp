#include "quotetable/DataFacade.h"

#include "quotetable/CodeLists.h"
#include "quotetable/SortRows.h"

namespace quotetable {

using datacenter::TQuoteCode;

bool TDataFacade::IsCodeGone(const TPriceCode& code) const {
    if (code.IsEmpty()) return true;
    if (IsValidCode(code)) return false;
    // The user's spreads come from a book of their own, which may open after the quote table.
    if (code.Code.Market == datacenter::ArbitrageMarket && !datacenter::TLDataIntf) return false;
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
    constexpr int kindShift = 6;  // the market's kind stands in the top two bits
    return market < 0 || !Codes().IsMarketUsed(market) ? 0 : Codes().GetMarketKind(market) >> kindShift;
}

TSubMarketMask TDataFacade::GetSubMarketMask(int market) const {
    TSubMarketMask mask;
    for (const int id : GetSubMarketIds(market))
        mask.set(id);
    return mask;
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

QString TDataFacade::GetCodeDisplayText(const TQuoteCode& code) const {
    if (Codes().IsValidCode(code)) return FormatCodeName(code.Code, Prices().GetNameText(code));
    constexpr int width = 5;
    return QStringLiteral("%1 %2").arg(code.Market, width).arg(code.Code, width);
}

TPriceCodes TDataFacade::RequestSortedCodes(int market, const TSubMarketMask& mask, int column,
                                            ESortDirection direction) const {
    TPriceCodes codes = GetMarketPriceCodes(market, *this);
    if (!GetSubMarketIds(market).empty()) codes = FilterCodesBySubMarketSet(mask, codes);
    SortRowsByColumn(codes, 0, static_cast<int>(codes.size()) - 1, column, direction, *this);
    return codes;
}

TQuoteCode TextToQuoteCode(const QString& text) {
    const QStringList parts = text.split(QLatin1Char('|'));
    bool isNumber = false;
    const int market = parts.first().trimmed().toInt(&isNumber);
    if (parts.size() < 2 || !isNumber || market < 0 || market >= datacenter::NoMarket) return {};
    return {static_cast<quint16>(market), parts[1].trimmed()};
}

}  // namespace quotetable
