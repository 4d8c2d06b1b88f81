#pragma once

#include <QObject>
#include <QTimer>

#include <functional>
#include <list>

#include "platform/Background.h"
#include "platform/EndSignals.h"
#include "tradedesk/TradeDesk.h"
#include "tradesets/PageSet.h"

namespace tradesets {

/// The user's account at the server of one page set: that of the market makers or of the forward contracts.
/// It logs in automatically with the name and password of the first counter account, and with the new
/// password if that has changed.
class TPageSetAccount : public QObject {
    Q_OBJECT
public:
    using TRequest = std::function<trading::TTradeAnswer(const trading::TPageSetSession&)>;
    struct TResult {
        trading::TTradeAnswer Answer;
        QString Text;     // the answer, or what the user has to know without one
        QString Message;  // the same under the name of the request
    };
    using TDone = std::function<void(const TResult&)>;

    TPageSetAccount(tradedesk::ITradeDesk& desk, TPageSet set);

    const TPageSet& Set() const { return set_; }
    tradedesk::ITradeDesk& Desk() const { return desk_; }
    /// The session as it is now; requests take a copy.
    const trading::TPageSetSession& Session() const { return session_; }

    void Login(const QString& password);
    /// Tries a password that the user has typed, and waits for the answer. Returns the server's objection.
    /// Empty if the password is right, or if there is no answer and the login is repeated in the background.
    QString TryPassword(const QString& password);
    bool IsLoggedIn() const { return isLoggedIn_; }
    /// Why the pages are empty; an empty text if the account is logged in.
    QString GetNotice() const { return notice_; }
    /// Returns a check for `foundation::AskAndRecheck`. It objects if the day has changed since this
    /// call, or if the account isn't logged in any more.
    std::function<QString()> Follow() const;
    /// Whether the server has refused the password, so that the user has to type it.
    bool WantsPassword() const { return wantsPassword_; }

    /// Sends a request that changes orders, positions or money: once, in the background, and only when the
    /// previous one is answered. An order that has waited long isn't sent. `what` names the request, and
    /// `page` is the list in which the user can check the result. `done` may open a window. Returns the
    /// request's number.
    int Act(const QString& what, TRequest request, TDone done,
            const QString& page = QStringLiteral("委托查询"), std::function<bool()> begin = {});
    /// `begin` is called right before the order is sent. If that returns false, the order isn't sent and
    /// `done` isn't called.
    int PlaceOrder(const trading::TPlacedOrder& order, TDone done, std::function<bool()> begin = {});
    int CancelOrder(const QString& orderNo, const QString& what, TDone done);
    /// Whether the request still waits for the answer to an earlier one.
    bool IsHeldBack(int request) const;
    /// Whether a request whose result is on this page waits for its answer.
    bool IsWaitingFor(const QString& page) const {
        return std::ranges::any_of(actions_, [&](const TAction& action) { return action.Page == page; });
    }
    /// Changes a password, and waits for the answer. The session itself uses only the trading password.
    trading::TTradeAnswer ChangePassword(trading::EPasswordKind kind, const QString& oldPassword,
                                         const QString& newPassword);

Q_SIGNALS:
    /// `IsLoggedIn`, `GetNotice` or `WantsPassword` has changed.
    void StateChanged();
    void OrderPlaced(const trading::TPlacedOrder& order);
    /// A request may have changed something at the server, so lists may be out of date.
    void Acted();
    /// The next request was sent, which changes `IsHeldBack`.
    void NextSent();

private:
    QString GetEndWarning() const;
    /// Calls `done` later, as it may open a window and wait for the user.
    void Tell(TDone done, TResult result);
    void SendNext();
    struct TAction;
    /// Withdraws the waiting requests for which `isMeant` returns true. `why` is told as their answer.
    void Withdraw(const QString& why, const std::function<bool(const TAction&)>& isMeant);
    void FollowCounter(const QString& account);
    void TakeRefusal(const QString& password, const QString& answer);
    trading::TTradeRequest MakeLogin() const;
    void StartLogin();
    void TakeLogin(const trading::TTradeAnswer& answer);
    QString AnyCode() const { return desk_.GetSession().TradeCodes().value(0); }

    tradedesk::ITradeDesk& desk_;
    const TPageSet set_;
    trading::TPageSetSession session_;
    bool isLoggedIn_ = false, wantsPassword_ = false;
    QString notice_;
    platform::TBackgroundTask login_;
    QTimer retry_;
    struct TAction {
        int Number;
        QString Name, Page;
        TRequest Request;
        TDone Done;
        std::function<bool()> Begin;
        bool IsOrder = false;
        QString Cancels = {};  // number of an order
        qint64 Since = trading::TCounterHub::Now();
        std::unique_ptr<platform::TEndDelay> Delay = std::make_unique<platform::TEndDelay>();
    };
    std::list<TAction> actions_;  // the first is under way
    int lastAction_ = 0;
};

}  // namespace tradesets
