#pragma once

#include "pages/PageInterfaces.h"

namespace pages {

/// Market data may also come as notifications. Hands such a one to the page's own operations; false for any
/// other.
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
