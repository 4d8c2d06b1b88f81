#pragma once

#include "datacenter/DataCenter.h"
#include "quotetable/model/CodeEntry.h"

namespace quotetable {

enum class ESortDirection : int { Descending = 0, Ascending = 1 };

/// The quote table's access to market data. Simple queries go directly to `Codes()`, `Prices()` and
/// `Center()`; the other functions adapt the data for the quote table.
class TDataFacade {
public:
    explicit TDataFacade(datacenter::TMarketServices& services) : services_(services) {}

    const datacenter::TCodeHandler& Codes() const { return services_.Codes; }
    const datacenter::TQuotePrices& Prices() const { return services_.Prices; }
    datacenter::TQDataCenter& Center() const { return services_.Center; }

    bool IsValidCode(const TPriceCode& code) const { return Codes().IsValidCode(code.Code); }
    /// Whether the code no longer exists: the code table of its market is loaded and doesn't have it. Until
    /// the table is loaded, an unknown code has to be kept.
    bool IsCodeGone(const TPriceCode& code) const;

    /// Ids of all markets in use, in the order of the market list, without the market of the user's spreads.
    std::vector<int> GetListedMarkets() const;
    /// The kind of a market; 2: its tables show 订货量 instead of the open interest. 0 for a sector and for a
    /// market that isn't in use.
    int GetMarketKind(int market) const;
    /// The sub-markets in the order of their ids. None for a sector.
    std::vector<int> GetSubMarketIds(int market) const;
    QStringList GetSubMarketNames(int market) const;

    /// The code, filled up to seven characters, then a blank and the name.
    static QString FormatCodeName(QStringView code, const QString& name);

private:
    datacenter::TMarketServices& services_;
};

}  // namespace quotetable
