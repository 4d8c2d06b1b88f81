#pragma once

#include "quotetable/model/MarketRecord.h"

namespace quotetable {

/// What changed in the model.
enum class EPriceNotice : int {
    Codes = 0,       // codes, order, sub-markets of the market: groups that show it reload their rows
    MarketList = 1,  // sent without a market, or with the one concerned
    Renamed = 2,
    TitleModes = 4,  // groups that show the market apply its layout again
    Totals = 5,      // sent without a market
    PanelTitle = 6,
};

/// The interface through which the model uses a price group.
class IPriceViewer {
public:
    virtual ~IPriceViewer() = default;

    /// Updates the visible codes if the group shows this code. With nullptr, updates them in any case.
    virtual void RefreshVisibleCodes(const TPriceCode* code) = 0;
    /// Never called for the viewer's own notices.
    virtual void Notify(TMarketHandle market, EPriceNotice notice) = 0;
    /// Shows a market with only one of its sub-markets, or with all if `name` is none of them. If the id is
    /// below 0, shows the sector whose file has this name.
    virtual void ShowMarket(int marketId, const QString& name) = 0;
    virtual bool IsMainViewer() = 0;
};

}  // namespace quotetable
