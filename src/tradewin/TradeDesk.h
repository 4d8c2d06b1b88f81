#pragma once

#include "datacenter/DataCenter.h"
#include "trading/OrderList.h"
#include "trading/TradeSession.h"

namespace tradewin {

/// What page sets and order windows see of the trading window.
class ITradeDesk {
public:
    virtual ~ITradeDesk() = default;

    virtual trading::TTradeSession& GetSession() = 0;
    virtual datacenter::TMarketServices& GetServices() = 0;

    /// A line of the operation log, which is also kept in files: never a password.
    virtual void AddLog(const QString& text) = 0;
    /// The same, and opens the log: a list that stays empty because of a fault must not look like an empty
    /// one.
    virtual void ShowFailure(const QString& text) = 0;

    /// The code's quotes are wanted from now on, in place of the one before.
    virtual void SetCode(const datacenter::TQuoteCode& code) = 0;
    /// An empty one for a trading code that the accounts or the quote servers don't know.
    virtual datacenter::TQuoteCode QuoteCodeOfTradeCode(const QString& tradeCode) const = 0;

    /// Puts an order that the counter took on top of today's orders.
    virtual void AddPlacedOrder(const trading::TPlacedOrder& order) = 0;
};

/// One set of pages in the trading window.
class ITradePages {
public:
    virtual ~ITradePages() = default;
    /// Asks anew for what is on screen.
    virtual void Refresh() = 0;
    /// An order report of the counters that the accounts are logged in to.
    virtual void ApplyReport(const trading::TCounterEvent& event) = 0;
};

}  // namespace tradewin
