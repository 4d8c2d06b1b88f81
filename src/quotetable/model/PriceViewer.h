#pragma once

#include "quotetable/model/MarketRecord.h"

namespace quotetable {

/// What changed in the model.
enum class EPriceNotice : int {
    Codes = 0,       // codes, order, sub-markets of the market: groups that show it reload their rows
    MarketList = 1,  // no market, or the one concerned
    Renamed = 2,
    TitleModes = 4,  // groups that show the market apply its layout again
    Totals = 5,      // no market
    PanelTitle = 6,
};

/// A price group, as the model sees it.
class IPriceViewer {
public:
    virtual ~IPriceViewer() = default;

    /// nullptr stands for no particular code, here and below.
    virtual void InvalidateCode(const TPriceCode* code) = 0;
    /// The list of codes on screen is out of date when the viewer shows the code, or in any case without one.
    virtual void RefreshVisibleCodes(const TPriceCode* code) = 0;
    /// Never called for the viewer's own notices.
    virtual void Notify(TMarketHandle market, EPriceNotice notice) = 0;
    /// Market by id with one sub-market by name; below 0 the name is a sector file's.
    virtual void ShowMarket(int marketId, const QString& name) = 0;
    virtual bool IsMainViewer() = 0;
};

}  // namespace quotetable
