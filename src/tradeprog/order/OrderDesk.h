#pragma once

#include <QDeadlineTimer>
#include <QTimer>

#include "foundation/Dialogs.h"
#include "platform/Clock.h"
#include "tradeprog/core/Settings.h"
#include "tradeprog/order/ClientOrders.h"
#include "tradeprog/order/Questions.h"

namespace tradeprog {

/// What came of an order.
struct TOrderResult {
    bool Accepted = false;
    trading::EFate Fate = trading::EFate::NotSent;
    QString Text;     // the server's words, or why it wasn't sent
    QString OrderNo;  // of an accepted order
};

/// One account at the trade server: places and cancels orders, and keeps codes, quotes and orders as the
/// server's answers and pushed lines tell them. The windows show what it has.
class TOrderDesk : public QObject {
    Q_OBJECT
public:
    TOrderDesk(TTradeServer& server, TLogon logon, TClientSettings settings);

    const TLogon& Logon() const { return logon_; }
    /// By a logon of the same user elsewhere.
    bool IsLoggedOut() const { return loggedOut_; }
    QString GetServerId() const { return server_.GetServerId(); }
    /// The server has taken it. Requests that still wait carry it too.
    void SetPassword(const QString& password) { logon_.Password = password; }
    TClientSettings& Settings() { return settings_; }
    const TCodeTable& Codes() const { return codes_; }
    const TClientQuotes& Quotes() const { return quotes_; }
    const TClientOrders& Orders() const { return orders_; }

    /// What the order panels offer: every code, unless the user keeps to some.
    QStringList OfferedCodes() const { return offered_.value_or(codes_.Listed()); }
    /// `clear`: the code that stands in the panels goes.
    void OfferCodes(const std::optional<QStringList>& codes, bool clear = false);

    /// One line of the server's push connection.
    void TakePushLine(const QString& line);
    /// Quotes come over a new push connection from now on.
    void BeginQuotes();
    /// What has not come over the present push connection is old.
    void DropOldQuotes();
    /// Whether the push connection brings nothing now, or didn't lately: a line that stood still brings what
    /// has piled up one by one, and the price of now comes last. It looks the same when the market was still.
    bool HasStalled() const { return pushes_.IsHeldUp() || !doubt_.hasExpired(); }
    /// False while prices on the screen may be old.
    bool HasQuotes() const { return hasQuotes_; }
    /// There is a new push connection. Reports may have been missed; `wasLost`: the server was away.
    void GoOn(bool wasLost);
    /// Contracts and lists may be others.
    void Renew();
    /// The same on a new day of the exchange.
    void BeginDay();

    void LoadCodes();
    void QueryQuote(const QString& code);
    void QueryOrders();
    /// How much of it could be ordered at the last price.
    void QueryMaxAmount(QObject* receiver, const TOrderDraft& order,
                        std::function<void(const QString&)> deliver);

    using TDeliver = TTradeServer::TDeliver;
    /// Any other request of this user: the values follow name and password. Those of one operation go out one
    /// after the other; what moves money must not wait for another, so look at IsAsking first. The answer is
    /// not delivered once the receiver is gone.
    void Query(QObject* receiver, int operation, const QStringList& values, TDeliver deliver);
    /// The same with the fields as they are given, without name and password.
    void Ask(QObject* receiver, int operation, const QStringList& fields, TDeliver deliver);
    /// A file: the answer's `Body`. The main window shows how far it is, under the caption. False while
    /// another of the operation is under way.
    bool Download(QObject* receiver, const QString& caption, int operation, const QStringList& fields,
                  TDeliver deliver);
    bool IsAsking(int operation) const { return questions_.IsAsking(operation); }
    /// See TQuestions.
    void HurryUp(int operation) { questions_.HurryUp(operation); }
    bool IsCurrent(int operation) const { return questions_.IsCurrent(operation); }

    /// See foundation::AskAbout. What this user was asked is over when he has logged on elsewhere.
    bool AskAbout(const QString& question, const std::function<QString()>& getChange,
                  foundation::EAnswers answers = foundation::EAnswers::YesNo) const;

    /// The first thing that is wrong with the order, as CheckOrder has it.
    std::optional<TOrderProblem> Check(TOrderDraft& order) const;
    TPriceLimits GetLimits(const TClientCode& code) const { return codes_.GetLimits(code, quotes_); }

    using TDone = std::function<void(const TOrderResult&)>;
    /// The user's order: checks, asks, sends once and tells what came of it. Refused while another one of the
    /// user's is open; a waiting order that is under way is only let through first.
    std::optional<TOrderProblem> Submit(TOrderDraft order, TDone done);
    /// From the question to the answer.
    bool IsSubmitting() const { return submitting_; }
    /// A waiting order, checked before: goes out when its turn comes, without a question or a message.
    /// `begin` is asked right before; with false it doesn't go out, and `done` hears nothing.
    void Enqueue(TOrderDraft order, std::function<bool()> begin, TDone done);
    /// The orders, cancels and transfers that no answer has come for, as one sentence for a user who leaves;
    /// empty without any.
    QString GetUnanswered() const;

    /// Without a question. One cancel per order: who asks again meanwhile hears the same answer. Without
    /// `done` the user is told when nobody knows what came of it.
    void Cancel(const QString& orderNo, TDeliver done = {});
    bool IsCancelling(const QString& orderNo) const { return cancels_.contains(orderNo); }

    /// Best price for the other side to take: the ask for a buyer, the bid for a seller. Empty without a
    /// living quote: an order at an old price is worse than none.
    QString CounterPrice(const QString& code, EBuySell side) const;

Q_SIGNALS:
    void CodesLoaded();
    void OfferedCodesChanged(bool clear = false);
    void QuoteArrived(const QString& code);
    /// What the server says when it is asked, also when a newer quote was pushed since; without a code when
    /// it doesn't know. Before `QuoteArrived`.
    void QuoteAnswered(const QString& code, const TClientQuote& quote);
    /// The program was held up: all prices are old, also those that come over the present push connection.
    void HeldUp();
    /// There is a new one. Who acts on prices asks for those of now.
    void WentOn();
    /// The push connection broke, and its server is away.
    void QuotesLost();
    /// Some prices are old, or `HasQuotes` has changed.
    void QuotesChecked();
    /// `IsCurrent` has changed for an operation.
    void CurrentChanged();
    void Renewed();
    void DayBegun();
    void OrdersChanged();
    void SubmittingChanged();
    /// An order of the user's list is no longer there to be cancelled.
    void Cancelled(const QString& orderNo);
    /// For the list of what the server reported.
    void Reported(const QString& text);
    /// The server's words for the status line.
    void Answered(const QString& text);
    void StatusChanged(const QString& status);
    void Noticed(const QString& text);
    /// The same user logged on somewhere else: waiting orders have been dropped, and no new ones are taken.
    void LoggedOut();
    /// Of a download: -1 while the server is looked for, 100 at its end.
    void Downloading(const QString& caption, int percent);

private:
    static constexpr int SettleTime = 500;  // after it the server's list has what was just reported

    struct TOutgoing {
        TOrderDraft Order;
        std::function<bool()> Begin;  // none for the user's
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
    void QueryOrdersSoon(int milliseconds = SettleTime);

    TTradeServer& server_;
    TLogon logon_;
    TQuestions questions_;
    TClientSettings settings_;
    TCodeTable codes_;
    QSet<QString> unlisted_;  // codes that are quoted without being in the table
    std::optional<QStringList> offered_;
    TClientQuotes quotes_;
    bool hasQuotes_ = true;
    bool isPile_ = false;  // since a hold-up, as long as the old push connection is read
    QTimer fade_;
    platform::THoldUps holdUps_, pushes_;
    QDeadlineTimer doubt_;  // since a stall of the push connection
    QTimer look_;
    QHash<QString, int> pushed_;  // how often, by code
    TClientOrders orders_;
    QHash<QString, QList<TDeliver>> cancels_;
    QList<TOutgoing> outgoing_;
    std::optional<TOrderDraft> sending_;
    bool submitting_ = false;
    bool loggedOut_ = false;
    QStringList heldReports_;  // of orders whose number isn't known before their answer
    foundation::TSec1900 ordersListedAt_ = 0;
    QTimer queryLater_, codesLater_;
};

}  // namespace tradeprog
