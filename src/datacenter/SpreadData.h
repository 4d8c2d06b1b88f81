#pragma once

#include <optional>
#include <vector>

#include "datacenter/Records.h"

namespace datacenter {

class TCodeHandler;
struct THisData;

/// The user's spread instruments (market 88), which the data centre asks for quotes and history it can't
/// fetch. Their book puts itself into `TCodeHandler::TLDataIntf`.
class ITLDataInterface {
public:
    virtual ~ITLDataInterface() = default;

    virtual void RefreshQuotes(const TQuoteCode& spread) = 0;
    /// Quotes came in bulk: every spread anew, without notices.
    virtual void ComputeAll() = 0;
    /// Whether a price field of its record holds a price, which may be 0 or less.
    virtual bool HasPrice(const TQuoteCode& spread, int field) = 0;
    /// std::nullopt: the code table's decimals count.
    virtual std::optional<int> GetDecimals(const TQuoteCode& spread) = 0;
    virtual std::vector<TQuoteCode> GetMembers(const TQuoteCode& spread) = 0;
    virtual std::vector<TQuoteCode> GetSpreadCodes(const TQuoteCode& member) = 0;
    virtual std::vector<TDailyHQ> DeriveChanges(const TQuoteCode& spread, const TDailyHQ& change) = 0;
    /// The member whose sessions and time zone count for the spread; empty without one.
    virtual TQuoteCode GetMainCode(const TQuoteCode& spread) = 0;
    /// What was collected of the spread, in the answer that a server would give.
    virtual THisData GetHisData(const TDataID& id, const THisRequest& request, qint32 start) const = 0;
    virtual void RegisterCodes() = 0;
};

/// The quote for records that hold distances from the last price: where a spread has no bid, ask or average
/// the distance is 0.
TQuoteRecord FillSpreadPrices(const TCodeHandler& codes, const TQuoteCode& code, const TQuoteRecord& quote);

}  // namespace datacenter
