#pragma once

#include <optional>
#include <vector>

#include "datacenter/Records.h"

namespace datacenter {

class TCodeHandler;
struct THisData;

/// The user's spreads (market 88), whose quotes and history no server has. The data centre gets them through
/// this interface from `TCodeHandler::TLDataIntf`, which `spreads::TQYManager` sets.
class ITLDataInterface {
public:
    virtual ~ITLDataInterface() = default;

    virtual void RefreshQuotes(const TQuoteCode& spread) = 0;
    /// Computes all spreads again without notifying anyone. Called when many quotes have changed at once.
    virtual void ComputeAll() = 0;
    /// Whether a price field of the spread's record holds a price, which may be 0 or negative.
    virtual bool HasPrice(const TQuoteCode& spread, int field) = 0;
    /// Returns std::nullopt if the decimals of the code table apply.
    virtual std::optional<int> GetDecimals(const TQuoteCode& spread) = 0;
    virtual std::vector<TQuoteCode> GetMembers(const TQuoteCode& spread) = 0;
    virtual std::vector<TQuoteCode> GetSpreadCodes(const TQuoteCode& member) = 0;
    virtual std::vector<TDailyHQ> DeriveChanges(const TQuoteCode& spread, const TDailyHQ& change) = 0;
    /// The member whose sessions and time zone apply to the spread; empty without one.
    virtual TQuoteCode GetMainCode(const TQuoteCode& spread) = 0;
    /// The recorded history of the spread, in the form of a server's answer.
    virtual THisData GetHisData(const TDataID& id, const THisRequest& request, qint32 start) const = 0;
    virtual void RegisterCodes() = 0;
};

/// Replaces missing bid, ask and average prices of a spread by the last price, for records that store them as
/// a difference from it.
TQuoteRecord FillSpreadPrices(const TCodeHandler& codes, const TQuoteCode& code, const TQuoteRecord& quote);

}  // namespace datacenter
