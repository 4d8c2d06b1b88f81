#pragma once

#include <QDeadlineTimer>
#include <QTimer>

#include "foundation/Dialogs.h"
#include "platform/Clock.h"
#include "tradeprog/core/Operations.h"
#include "tradeprog/core/Settings.h"
#include "tradeprog/order/ClientOrders.h"
#include "tradeprog/order/RequestQueue.h"

namespace tradeprog {

/// The result of an order.
struct TOrderResult {
    bool Accepted = false;
    trading::EFate Fate = trading::EFate::NotSent;
    QString Text;     // the server's answer, or why the order wasn't sent
    QString OrderNo;  // of an accepted order
};

/// One account at the trade server. Places and cancels orders, and keeps codes, quotes and orders up to date
/// from the server's answers and push lines. The windows show this data.
class TOrderDesk : public QObject {
    Q_OBJECT
public:
    TOrderDesk(TTradeServer& server, TLogon logon, TClientSettings settings);

    const TLogon& Logon() const { return logon_; }
    /// Whether the same user has logged on elsewhere, which has ended this logon.
    bool IsLoggedOut() const { return loggedOut_; }
    QString GetServerId() const { return server_.GetServerId(); }
    /// To be called when the server has accepted a new password. Waiting requests will use it, too.
    void SetPassword(const QString& password);
    /// Whether a refusal of this password means that it was changed elsewhere: not if the user has changed it
    /// here since, or is doing so now.
    bool IsInUse(const QString& password) const {
        return password == logon_.Password && !IsAsking(OpPassword);
    }
    TClientSettings& Settings() { return settings_; }
    const TCodeTable& Codes() const { return codes_; }
    const TClientQuotes& Quotes() const { return quotes_; }
    const TClientOrders& Orders() const { return orders_; }

    /// The codes that the order panels offer: all, unless the user has chosen some.
    QStringList OfferedCodes() const { return offered_.value_or(codes_.Listed()); }
    /// `clear` also empties the code field of the panels.
    void OfferCodes(const std::optional<QStringList>& codes, bool clear = false);

    /// Handles one line from the push connection.
    void TakePushLine(const QString& line);
    /// To be called when the push connection is lost or being replaced. Its quotes stay live until
    /// `DropOldQuotes`.
    void BeginQuotes();
    /// Marks all quotes as old that haven't come over the present push connection.
    void DropOldQuotes();
    /// Whether the push connection brings nothing, or did so until lately. After a stall it first delivers
    /// the backlog, with the current price at the end. A quiet market looks the same.
    bool HasStalled() const { return pushes_.IsStalled() || !doubt_.hasExpired(); }
    /// False while the prices on the screen may be old.
    bool HasQuotes() const { return hasQuotes_; }
    /// To be called when quotes come over a new push connection. Loads what may have been missed meanwhile.
    /// `wasLost`: the server was unreachable.
    void GoOn(bool wasLost);
    /// Loads codes and lists again, as they may have changed.
    void Renew();
    /// `Renew` for a new day of the exchange.
    void BeginDay();

    void LoadCodes();
    void QueryQuote(const QString& code);
    /// Loads the list of orders for the user. Those that have ended leave it now, if the options say so.
    void QueryOrders();
    /// Asks how much of the order's code could be ordered at the last price, or at its limit before the first
    /// deal of the day.
    void QueryMaxAmount(QObject* receiver, const TOrderDraft& order,
                        std::function<void(const QString&)> deliver);

    using TDeliver = TTradeServer::TDeliver;
    /// Sends any other request of this user, with name, password and then the values. Requests of the same
    /// operation are sent one after the other. One that moves money must not be sent late, so check
    /// `IsAsking` before. The answer isn't delivered once the receiver is gone. A password that the server
    /// has refused is only sent with a transfer: queries are answered with the refusal.
    void Query(QObject* receiver, int operation, const QStringList& values, TDeliver deliver);
    /// Like `Query`, but without name and password.
    void Ask(QObject* receiver, int operation, const QStringList& fields, TDeliver deliver);
    /// Downloads a file, which is the answer's `Body`. The main window shows the progress with the caption.
    /// Returns false while another request of that operation is running.
    bool Download(QObject* receiver, const QString& caption, int operation, const QStringList& fields,
                  TDeliver deliver);
    bool IsAsking(int operation) const { return requests_.IsAsking(operation); }
    /// See TRequestQueue.
    void HurryUp(int operation) { requests_.HurryUp(operation); }
    bool IsCurrent(int operation) const { return requests_.IsCurrent(operation); }
    void MarkOld(int operation) { requests_.MarkOld(operation); }

    /// See `foundation::AskAndRecheck`. The answer is no if the user has logged on elsewhere meanwhile.
    bool AskAndRecheck(const QString& question, const std::function<QString()>& getChange,
                       foundation::EAnswers answers = foundation::EAnswers::YesNo) const;

    /// The first problem that `CheckOrder` finds. Also gives code, price and quantity their usual spelling.
    std::optional<TOrderProblem> Check(TOrderDraft& order) const;
    TPriceLimits GetLimits(const TClientCode& code) const { return codes_.GetLimits(code, quotes_); }

    using TDone = std::function<void(const TOrderResult&)>;
    /// Places an order of the user: checks it, asks for confirmation, sends it once and tells the result.
    /// Returns why the order isn't sent, or nothing if it is. Orders of `Enqueue` that still wait are sent
    /// after it.
    std::optional<TOrderProblem> Submit(TOrderDraft order, TDone done);
    /// True from the question until the answer.
    bool IsSubmitting() const { return submitting_; }
    /// Sends a waiting order, which was checked before, when its turn comes, without a question or a message.
    /// `begin` is called right before. If that returns false, the order isn't sent and `done` isn't called.
    void Enqueue(TOrderDraft order, std::function<bool()> begin, TDone done);
    /// The orders, cancels and transfers without an answer so far, in one sentence for a user who ends the
    /// program; empty if there are none.
    QString GetUnanswered() const;

    /// Cancels an order without a question. Only one cancel per order is sent; further callers get the same
    /// answer. Without `done`, the user is told if the result is unknown.
    void Cancel(const QString& orderNo, TDeliver done = {});
    bool IsCancelling(const QString& orderNo) const { return cancels_.contains(orderNo); }

    /// The best price of the other side: the ask for a buyer, the bid for a seller. Empty without a live
    /// quote, as the order would go out at an old price.
    QString CounterPrice(const QString& code, EBuySell side) const;

Q_SIGNALS:
    void CodesLoaded();
    void OfferedCodesChanged(bool clear = false);
    void QuoteArrived(const QString& code);
    /// The server's answer to `QueryQuote`, even if a newer quote was pushed meanwhile; without a code if the
    /// server doesn't know it. Emitted before `QuoteArrived`.
    void QuoteAnswered(const QString& code, const TClientQuote& quote);
    /// The program was held up: all prices are old, including those that still come over the present push
    /// connection.
    void Stalled();
    /// There is a new push connection, or its first quote has come. Whoever acts on prices should ask for the
    /// current ones.
    void WentOn();
    /// The push connection has failed, and the server can't be reached.
    void QuotesLost();
    /// Some quotes are old now, or `HasQuotes` has changed.
    void QuotesChecked();
    /// `IsCurrent` has changed for an operation.
    void CurrentChanged();
    void Renewed();
    void DayBegun();
    /// There is a new password, or the server has accepted an order with the present one: earlier refusals no
    /// longer count.
    void PasswordAccepted();
    void OrdersChanged();
    void SubmittingChanged();
    /// The server has accepted the cancel of this order.
    void Cancelled(const QString& orderNo);
    /// A text for the list of reports.
    void Reported(const QString& text);
    /// The server's answer, for the status bar.
    void Answered(const QString& text);
    void StatusChanged(const QString& status);
    void Noticed(const QString& text);
    /// The same user has logged on elsewhere: waiting orders were dropped, and new ones aren't taken.
    void LoggedOut();
    /// Progress of a download: -1 while connecting, 100 at its end.
    void Downloading(const QString& caption, int percent);

private:
    static constexpr int SettleTime = 500;  // in ms, until the server's list includes what was just reported

    struct TOutgoing {
        TOrderDraft Order;
        std::function<bool()> Begin;  // empty for orders of the user
        TDone Done;
        QDeadlineTimer Limit;
    };
    void NoteHoldUp();
    void TakeQuote(const QString& body, bool isLive = true);
    void TakeReport(const QString& body);
    void TakeNotice(const QString& line);
    void SendNextOrder();
    void FinishOrder(const TOutgoing& outgoing, const TServerAnswer& answer);
    void TellUser(const TOrderDraft& order, const TOrderResult& result) const;
    bool IsListNew() const;
    void LoadOrders(bool keepsEnded = true);
    void QueryOrdersSoon(int milliseconds = SettleTime);

    TTradeServer& server_;
    TLogon logon_;
    TRequestQueue requests_;
    TClientSettings settings_;
    TCodeTable codes_;
    QSet<QString> unlisted_;  // codes that are quoted but not in the table
    std::optional<QStringList> offered_;
    TClientQuotes quotes_;
    bool hasQuotes_ = true;
    bool isBacklog_ = false;  // after a hold-up, quotes are a backlog until the connection is replaced
    QTimer fade_;             // marks requested quotes as old while none are pushed
    platform::TStallDetector stalls_, pushes_;
    QDeadlineTimer doubt_;        // runs after a stall of the push connection, while quotes may be a backlog
    QTimer look_;                 // calls `NoteHoldUp`
    QHash<QString, int> pushed_;  // number of quotes, by code
    TClientOrders orders_;
    bool keepsEnded_ = false;  // see `TClientOrders::Load`
    QHash<QString, QList<TDeliver>> cancels_;
    QList<TOutgoing> outgoing_;
    std::optional<TOrderDraft> sending_;
    bool submitting_ = false;
    bool loggedOut_ = false;
    QStringList heldReports_;  // may belong to the order being sent, whose number isn't known yet
    foundation::TSec1900 ordersListedAt_ = 0;
    QTimer queryLater_, codesLater_;
    QString refusedPassword_;  // the last one that the server has refused, as it was changed elsewhere
};

}  // namespace tradeprog
