#pragma once

#include <memory>

#include "trading/LineRequest.h"
#include "trading/OrderList.h"

namespace trading {

/// The password for orders, 交易密码（指令人）, and the one for money transfers, 转帐密码（调拨人）.
enum class EPasswordKind : int { Trading = 1, Fund = 2 };

struct TMoneyTransfer {
    qint64 Fen = 0;
    int Direction = 1;  // 1 from the bank to the account, 2 back
    QString Bank = {};  // the bank's digit
    QString Memo = {};
    QString FundPassword = {};
    QString BankPassword = {};  // not scrambled yet
};

/// An account at the server of a page set. Copies can be used on any thread; the requests of all copies are
/// sent one after the other. An order or another change doesn't wait for a query that is under way: the query
/// is interrupted, and repeated afterwards.
class TPageSetSession {
public:
    TPageSetSession() = default;
    /// `c1` and `c2`: see ScramblePasswordField.
    TPageSetSession(platform::TServerAddress server, quint32 c1, quint32 c2);

    void SetUser(const QString& user, const QString& password);
    const QString& GetUser() const { return user_; }
    const QString& GetPassword() const { return password_; }
    /// `refused` is called on the request's thread if the server doesn't accept this password (any more).
    void OnRefused(std::function<void(const QString& password, const QString& answer)> refused) {
        refused_ = std::move(refused);
    }

    /// Requests that are the same at both servers. Each one waits for its answer, so it belongs on a
    /// background thread. Dates are yyyymmdd.
    TTradeAnswer CancelEntrust(const QString& orderNo) const;
    TTradeAnswer ChangePassword(const QString& oldPassword, EPasswordKind kind,
                                const QString& newPassword) const;
    TTradeAnswer QueryTransfers(const QString& bank, const QString& beginDate, const QString& endDate) const;
    TTradeAnswer BankTransfer(const TMoneyTransfer& transfer) const;

    /// Sends a query. A good answer is a table, a bare number, or a text about missing rows that names no
    /// error. Once the server has refused the password, that refusal is the answer, and nothing is sent until
    /// `SetUser` is called.
    TTradeAnswer Ask(const QStringList& fields) const;
    /// Sends an order, a cancel or a transfer. It has worked if the answer contains 成功.
    TTradeAnswer Act(const QStringList& fields) const;
    /// Loads a bill. This may take minutes, and doesn't hold up other requests.
    TTradeAnswer AskBill(const QStringList& fields, const platform::TCancelFlag* cancel) const;

private:
    class TTurns;

    /// `WithPassword`: an action with another password, which the user has typed. Its refusal may be about
    /// that one.
    enum class EKind { Question, Action, WithPassword };
    TTradeAnswer Send(const QStringList& fields, EKind kind) const;
    TTradeAnswer Act(const QStringList& fields, EKind kind) const;

    platform::TServerAddress server_;
    quint32 c1_ = 0, c2_ = 0;
    QString user_, password_;
    std::function<void(const QString&, const QString&)> refused_;
    std::shared_ptr<TTurns> turns_;
    std::shared_ptr<TLoginRefusal> refusal_ = std::make_shared<TLoginRefusal>();  // a new one for each login
};

/// The answer to a query that tests the login. The login is only refused if the answer names the account or
/// the password: the query may also fail for another reason, such as a contract that the server doesn't have.
TTradeAnswer ReadLoginAnswer(TTradeAnswer answer);

/// The number of an accepted order: the text behind 为 in the answer. Empty if there is none.
QString ReadOrderNo(const QString& answer);

}  // namespace trading
