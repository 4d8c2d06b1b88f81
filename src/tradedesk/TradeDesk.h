#pragma once

#include <QObject>

#include <functional>
#include <memory>

#include "datacenter/DataCenter.h"
#include "trading/OrderList.h"
#include "trading/TradeSession.h"

class QAction;
class QWidget;

namespace tradedesk {

/// The quotes of the codes that somebody watches, as they come. User-interface thread.
class TDeskQuotes : public QObject {
    Q_OBJECT
Q_SIGNALS:
    /// One field of one watched code.
    void Changed(const datacenter::TDailyHQ& change);
    /// Anything may have changed: a snapshot came, or a server was lost or found again.
    void Updated();
};

/// What page sets, order windows and services see of the trading window.
class ITradeDesk {
public:
    virtual ~ITradeDesk() = default;

    virtual trading::TTradeSession& GetSession() = 0;
    virtual datacenter::TMarketServices& GetServices() = 0;

    /// A line of the operation log, which is also kept in files: never a password.
    virtual void AddLog(const QString& text) = 0;
    /// The same, and the button that opens the log says that there is something to read.
    virtual void ShowFailure(const QString& text) = 0;

    /// The codes' quotes are wanted from now on, in place of those that the owner watched before; until the
    /// owner is destroyed.
    virtual void Watch(QObject* owner, const QList<datacenter::TQuoteCode>& codes) = 0;
    virtual TDeskQuotes& Quotes() = 0;
    /// An empty one for a trading code that the accounts or the quote servers don't know.
    virtual datacenter::TQuoteCode QuoteCodeOfTradeCode(const QString& tradeCode) const = 0;

    /// Puts an order that the counter took on top of today's orders.
    virtual void AddPlacedOrder(const trading::TPlacedOrder& order) = 0;
    /// Asks the counters in the background for today's orders: after a request whose fate is unknown.
    virtual void AskOrders() = 0;

    /// Lives as long as the trading window, and ends before the session does: a monitor, the owner of
    /// actions and windows.
    virtual void AddService(std::unique_ptr<QObject> service) = 0;
    /// A tab of the trading window, before those for password and bill. The window owns it. A widget that is
    /// an ITradePages hears of refreshes and order reports.
    virtual void AddPages(const QString& caption, QWidget* pages) = 0;
    /// A button of the tool bar; a check box when the action is checkable. The caller owns the action. The
    /// answer is the place of a hint.
    virtual QWidget* AddTool(QAction* tool) = 0;
    /// One order window is open at a time: the one before is closed. The window deletes itself when closed.
    virtual void ShowOrderWindow(QWidget* window) = 0;
    /// Asked when the user ends the program: a sentence on what stops then (armed orders), or an empty one.
    /// An update or an end signal asks nobody: then the sentence stands in the operation log.
    virtual void AddEndWarning(QObject* owner, std::function<QString()> warning) = 0;
    /// Parent of what opens above the trading window.
    virtual QWidget* GetWindow() = 0;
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

}  // namespace tradedesk
