#pragma once

#include "datacenter/DataCenter.h"
#include "quotetable/model/CodeEntry.h"

namespace quotetable {

enum class ESortDirection : int { Descending = 0, Ascending = 1 };

/// The data centre as the quote table sees it. Plain queries go straight to Codes(), Prices() and Center();
/// here stands what the quote table adapts. Keeps no state.
class TDataFacade {
public:
    explicit TDataFacade(datacenter::TMarketServices& services) : services_(services) {}

    const datacenter::TCodeHandler& Codes() const { return services_.Codes; }
    const datacenter::TQuotePrices& Prices() const { return services_.Prices; }
    datacenter::TQDataCenter& Center() const { return services_.Center; }

    bool IsValidCode(const TPriceCode& code) const { return Codes().IsValidCode(code.Code); }
    /// The code tables are there and don't hold the code any more. While this is false a code that is not
    /// valid must be kept: its table is still to come.
    bool IsCodeGone(const TPriceCode& code) const;

    /// Ids of all markets in use, in market-list order, without the market of the user's spreads.
    std::vector<int> GetListedMarkets() const;
    /// 0 for a sector and for a market that isn't in use. 2: trades by order quantity.
    int GetMarketKind(int market) const;
    /// In the order of their ids; empty for a sector.
    std::vector<int> GetSubMarketIds(int market) const;
    QStringList GetSubMarketNames(int market) const;

    /// Code text in seven characters, a blank, the name.
    static QString FormatCodeName(QStringView code, const QString& name);

private:
    datacenter::TMarketServices& services_;
};

}  // namespace quotetable
