#pragma once

#include <memory>

#include "trading/LineRequest.h"
#include "trading/OrderList.h"

namespace trading {

/// 交易密码（指令人） and 转帐密码（调拨人）.
enum class EPasswordKind : int { Trading = 1, Fund = 2 };

struct TMoneyTransfer {
    qint64 Fen = 0;
    int Direction = 1;  // 1 from the bank to the account, 2 back
    QString Bank = {};  // its digit
    QString Memo = {};
    QString FundPassword = {};
    QString BankPassword = {};  // as typed
};

/// An account at the server of a page set: a value for any thread. Requests of all its copies go out one
/// after the other, and none is lost. What changes something waits for no question: one that is under way is
/// broken off, and asked again afterwards.
class TSetSession {
public:
    TSetSession() = default;
    /// `c1` and `c2`: see ScramblePasswordField.
    TSetSession(platform::TServerAddress server, quint32 c1, quint32 c2);

    void SetUser(const QString& user, const QString& password);
    const QString& GetUser() const { return user_; }
    const QString& GetPassword() const { return password_; }
    /// Hears, on the thread of the request, that the server doesn't take this password (any more).
    void OnRefused(std::function<void(const QString& password, const QString& answer)> refused) {
        refused_ = std::move(refused);
    }

    /// These both servers understand alike. Every request waits for its answer, so it belongs on another
    /// thread; dates are yyyymmdd.
    TTradeAnswer CancelEntrust(const QString& orderNo) const;
    TTradeAnswer ChangePassword(const QString& oldPassword, EPasswordKind kind,
                                const QString& newPassword) const;
    TTradeAnswer QueryTransfers(const QString& bank, const QString& beginDate, const QString& endDate) const;
    TTradeAnswer BankTransfer(const TMoneyTransfer& transfer) const;

    /// A table or what the server says when it has no rows, or a bare number; good unless that names a fault.
    TTradeAnswer Ask(const QStringList& fields) const;
    /// An order, a cancel, a transfer: good when 成功 stands in the answer.
    TTradeAnswer Act(const QStringList& fields) const;
    /// Minutes long, beside the other requests.
    TTradeAnswer AskBill(const QStringList& fields, const platform::TCancelFlag* cancel) const;

private:
    class TTurns;

    enum class EKind { Question, Action };
    TTradeAnswer Send(const QStringList& fields, EKind kind) const;

    platform::TServerAddress server_;
    quint32 c1_ = 0, c2_ = 0;
    QString user_, password_;
    std::function<void(const QString&, const QString&)> refused_;
    std::shared_ptr<TTurns> turns_;
};

/// The number that an accepted order got: what stands behind 为. Empty when the answer names none.
QString ReadOrderNo(const QString& answer);

}  // namespace trading
