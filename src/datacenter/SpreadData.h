#pragma once

#include <optional>
#include <vector>

#include "datacenter/Records.h"

namespace datacenter {

/// The user's spread instruments (market 88), which the data centre asks for quotes and history it can't
/// fetch. The book behind it is created by the trading windows; until then the pointer is null.
class ITLDataInterface {
public:
    virtual ~ITLDataInterface() = default;

    virtual void RefreshQuotes(const TQuoteCode& spread) = 0;
    /// std::nullopt: the code table's decimals count.
    virtual std::optional<int> GetDecimals(const TQuoteCode& spread) = 0;
    virtual std::vector<TQuoteCode> GetMembers(const TQuoteCode& spread) = 0;
    virtual std::vector<TQuoteCode> GetSpreadCodes(const TQuoteCode& member) = 0;
    virtual std::vector<TDailyHQ> DeriveChanges(const TQuoteCode& spread, const TDailyHQ& change) = 0;
    virtual TQuoteCode GetMainCode(const TQuoteCode& spread) = 0;
    virtual bool GetHisData(const TDataID& id, const THisRequest& request, qint32& position,
                            QByteArray& records) = 0;
    virtual void RegisterCodes() = 0;
};

extern ITLDataInterface* TLDataIntf;

}  // namespace datacenter
