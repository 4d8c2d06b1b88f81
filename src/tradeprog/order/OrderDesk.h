#pragma once

#include <QElapsedTimer>

#include "tradeprog/core/Settings.h"
#include "tradeprog/core/TradeServer.h"
#include "tradeprog/order/ClientOrders.h"
#include "tradeprog/order/Quotes.h"

namespace tradeprog {

struct TLogon {
    QString User;
    QString Password;     // in memory only
    QString DisplayName;  // the client's name
};

/// One account at the trade server: places and cancels orders, and keeps codes, quotes and orders as the
/// server's answers and pushed lines tell them. The windows show what it has.
class TOrderDesk : public QObject {
    Q_OBJECT
public:
    TOrderDesk(TTradeServer& server, TLogon logon, TClientSettings settings);

    const TLogon& Logon() const { return logon_; }
    TClientSettings& Settings() { return settings_; }
    const TCodeTable& Codes() const { return codes_; }
    const TClientQuotes& Quotes() const { return quotes_; }
    const TClientOrders& Orders() const { return orders_; }

    /// One line of the server's push connection.
    void TakePushLine(const QString& line);
    /// Reports may have been missed.
    void CheckAgain();

    void LoadCodes();
    void QueryQuote(const QString& code);
    void QueryOrders();
    /// Any other request of this user; the values follow name and password. Those of one operation go out one
    /// after the other.
    void Query(int operation, const QStringList& values, TTradeServer::TDeliver deliver);
    /// How much of it could be ordered at the last price.
    void QueryMaxAmount(const TOrderDraft& order, std::function<void(const QString&)> deliver);

    /// Checks, asks the user, sends once and tells what came of it. `done` hears whether the server accepted
    /// it; nothing is sent, and nothing heard, while another order is under way.
    using TDone = std::function<void(bool accepted)>;
    std::optional<TOrderProblem> Submit(TOrderDraft order, TDone done);
    bool IsSending() const { return ordersInFlight_ > 0; }
    /// Without a question.
    void Cancel(const QString& orderNo, TTradeServer::TDeliver done = {});

    /// Best price for the other side to take: the ask for a buyer, the bid for a seller. Empty without a
    /// quote.
    QString CounterPrice(const QString& code, ESide side) const;

Q_SIGNALS:
    void CodesLoaded();
    void QuoteArrived(const QString& code);
    void OrdersChanged();
    /// An order has begun, or has come to its end.
    void SendingChanged();
    /// For the list of what the server reported.
    void Reported(const QString& text);
    /// The server's words for the status line.
    void Answered(const QString& text);
    void StatusChanged(const QString& status);
    void Noticed(const QString& text);
    /// The same user logged on somewhere else.
    void LoggedOut();

private:
    struct TWaiting {
        int Operation;
        QString Line;
        TTradeServer::TDeliver Deliver;
    };
    void Ask(const TWaiting& request);
    void TakeQuote(const QString& body);
    void TakeReport(const QString& body);
    void TakeNotice(const QString& line);
    void FinishOrder(const TOrderDraft& order, const TServerAnswer& answer, const TDone& done);
    void ReleaseReports();
    void QueryOrdersSoon();

    TTradeServer& server_;
    TLogon logon_;
    TClientSettings settings_;
    TCodeTable codes_;
    TClientQuotes quotes_;
    QSet<QString> quotedSince_;  // codes whose quote was pushed after it was asked for
    TClientOrders orders_;
    QList<TWaiting> waiting_;  // for the answer to another of their operation
    int maxAmountsAsked_ = 0;
    int ordersInFlight_ = 0;
    QStringList heldReports_;  // of orders whose number isn't known before their answer
    QElapsedTimer ordersLoaded_;
    bool ordersReported_ = false;  // while a list of orders is on its way
    bool queryPlanned_ = false;
};

}  // namespace tradeprog
