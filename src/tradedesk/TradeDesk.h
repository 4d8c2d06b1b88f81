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

class TOrderForm;

/// Reports changes of the quotes that `ITradeDesk::Watch` asks for. User-interface thread.
class TDeskQuotes : public QObject {
    Q_OBJECT
Q_SIGNALS:
    /// One field of a watched code has changed.
    void Changed(const datacenter::TDailyHQ& change);
    /// Any quote may have changed: a snapshot came, or a quote server was lost or is back.
    void Updated();
    /// The code tables have changed, and a contract may have another quote code, another price unit, or no
    /// quotes at all. Whoever keeps a quote code has to look it up again.
    void TablesReloaded();
};

/// The trading window as its pages, order windows and services see it.
class ITradeDesk {
public:
    virtual ~ITradeDesk() = default;

    virtual trading::TTradeSession& GetSession() = 0;
    virtual datacenter::TMarketServices& GetServices() = 0;

    /// Adds a line to the operation log, which is also written to files: never a password.
    virtual void AddLog(const QString& text) = 0;
    /// Like `AddLog`; also marks the button that opens the log, if the log is hidden.
    virtual void ShowFailure(const QString& text) = 0;

    /// Subscribes to the quotes of these codes until the owner is destroyed. Replaces its earlier codes.
    virtual void Watch(QObject* owner, const QList<datacenter::TQuoteCode>& codes) = 0;
    virtual TDeskQuotes& Quotes() = 0;
    /// The quote code for a trading code; empty if the counter or the quote servers don't know that.
    virtual datacenter::TQuoteCode QuoteCodeOfTradeCode(const QString& tradeCode) const = 0;

    /// Adds an accepted order on top of today's orders.
    virtual void AddPlacedOrder(const trading::TPlacedOrder& order) = 0;
    /// Loads today's orders from the counters in the background, as after an order whose fate is unknown.
    virtual void AskOrders() = 0;

    /// Keeps an object, such as a monitor or the owner of actions and windows, until the trading window is
    /// destroyed; the session outlives it.
    virtual void AddService(std::unique_ptr<QObject> service) = 0;
    /// Adds a tab before those for password and bill. The trading window owns it, and tells it of refreshes
    /// and order reports if it is an `ITradePages`.
    virtual void AddPages(const QString& caption, QWidget* pages) = 0;
    /// Adds a button to the tool bar, or a check box if the action is checkable. The caller owns the action.
    /// Hints can be shown beside the returned widget.
    virtual QWidget* AddTool(QAction* tool) = 0;
    /// Shows an order window in place of the previous one. A window to close a position doesn't replace the
    /// one in which an order may have been typed. Order windows are deleted when they close.
    virtual void ShowOrderWindow(TOrderForm* window) = 0;
    /// Adds a warning that the user gets before he ends the program: a sentence on what stops then, such as
    /// armed orders, or an empty text. After an update or an end signal, which ask nobody, it is written to
    /// the operation log.
    virtual void AddEndWarning(QObject* owner, std::function<QString()> warning) = 0;
    /// The parent for windows that open above the trading window.
    virtual QWidget* GetWindow() = 0;
};

/// A tab of the trading window that is told of refreshes and order reports.
class ITradePages {
public:
    virtual ~ITradePages() = default;
    /// Reloads what is on screen.
    virtual void Refresh() = 0;
    /// Takes an order report from the counters.
    virtual void ApplyReport(const trading::TCounterEvent& event) = 0;
};

}  // namespace tradedesk
