#pragma once

#include <QObject>
#include <QTimer>

#include <list>

#include "platform/Background.h"
#include "platform/EndSignals.h"
#include "tradedesk/TradeDesk.h"
#include "tradesets/PageSet.h"

namespace tradesets {

/// The account at the server of one page set: it logs in by itself with name and password of the first
/// account at the counters, and follows its password.
class TSetAccount : public QObject {
    Q_OBJECT
public:
    using TRequest = std::function<trading::TTradeAnswer(const trading::TSetSession&)>;
    struct TResult {
        trading::TTradeAnswer Answer;
        QString Text;     // what became of it
        QString Message;  // the same with its name, for the user
    };
    using TDone = std::function<void(const TResult&)>;

    TSetAccount(tradedesk::ITradeDesk& desk, TPageSet set);

    const TPageSet& Set() const { return set_; }
    tradedesk::ITradeDesk& Desk() const { return desk_; }
    /// As it is now: requests take a copy.
    const trading::TSetSession& Session() const { return session_; }

    void Login(const QString& password);
    /// One that the user has typed: waits for the answer. What the server has against it; nothing when it
    /// counts, or when there is no answer and the login goes on trying.
    QString TryPassword(const QString& password);
    bool IsLoggedIn() const { return isLoggedIn_; }
    /// Why the pages are empty; nothing once they aren't.
    QString GetNotice() const { return notice_; }
    /// For foundation::AskAbout: what has changed since this call, the day or the login.
    std::function<QString()> Follow() const;
    /// The server has refused the password.
    bool WantsPassword() const { return wantsPassword_; }

    /// Sends what changes orders, positions or money: once, in the background, and not before the one before
    /// it was answered. `what` names it, `page` is where the user finds what became of it. `done` may open a
    /// window. The answer is the request's number.
    int Act(const QString& what, TRequest request, TDone done,
            const QString& page = QStringLiteral("委托查询"));
    int PlaceOrder(const trading::TPlacedOrder& order, TDone done);
    /// The request still waits for the answer to another one.
    bool IsHeldBack(int request) const;
    /// Waits for the answer. Only the trading password is the session's.
    trading::TTradeAnswer ChangePassword(trading::EPasswordKind kind, const QString& oldPassword,
                                         const QString& newPassword);

Q_SIGNALS:
    /// IsLoggedIn, GetNotice or WantsPassword.
    void StateChanged();
    void OrderPlaced(const trading::TPlacedOrder& order);
    /// The server may have done something: lists may be out of date.
    void Acted();
    /// IsHeldBack: the next request has left.
    void NextSent();

private:
    QString GetEndWarning() const;
    void SendNext();
    void FollowCounter(const QString& account);
    void TakeRefusal(const QString& password, const QString& answer);
    trading::TTradeRequest MakeLogin() const;
    void StartLogin();
    void TakeLogin(const trading::TTradeAnswer& answer);
    QString AnyCode() const { return desk_.GetSession().TradeCodes().value(0); }

    tradedesk::ITradeDesk& desk_;
    const TPageSet set_;
    trading::TSetSession session_;
    bool isLoggedIn_ = false, wantsPassword_ = false;
    QString notice_;
    platform::TBackgroundTask login_;
    QTimer retry_;
    struct TAction {
        int Number;
        QString Name, Page;
        TRequest Request;
        TDone Done;
        std::unique_ptr<platform::TEndDelay> Delay = std::make_unique<platform::TEndDelay>();
    };
    std::list<TAction> actions_;  // the first is under way
    int lastAction_ = 0;
};

}  // namespace tradesets
