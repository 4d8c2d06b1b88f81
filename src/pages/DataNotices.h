#pragma once

#include "pages/PageInterfaces.h"

namespace pages {

/// Passes market data that arrives as a notification to the function of the page for it. Returns false for
/// any other notification.
inline bool TakeDataNotice(IPageComponent& page, int code, quintptr data, quintptr param) {
    switch (code) {
        case NC_REALTIME:
            if (const auto* change = NC_REALTIME.Data(data)) page.OnRealHQ(*change);
            return true;
        case NC_HISDATA:
            if (const auto* answer = NC_HISDATA.Param(param)) page.OnHisData(*answer);
            return true;
        case NC_QUOTES_UPDATED:
            page.OnQuotesUpdated();
            return true;
        default:
            return false;
    }
}

}  // namespace pages
