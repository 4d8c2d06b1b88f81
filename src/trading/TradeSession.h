#pragma once

#include <QTimer>

#include <functional>
#include <utility>

#include "trading/CodeGroups.h"
#include "trading/Common.h"
#include "trading/ServerList.h"

namespace trading {

struct TTradeAccount {
    QString Name;
    QString Password;  // in memory only: never shown, logged or stored
    std::shared_ptr<TCommon> Common;
    qint64 LoginAt = 0;   // on the clock of TCounterHub::Now
    bool IsLost = false;  // the counter refuses its requests until it logs in anew
    bool IsLossTold = false;
    qint64 RenewedAt = 0;  // the last login that nobody asked for
};

/// What came of a password change whose answer was lost: logins show which password counts. An account that
/// goes on with the wrong one could not even cancel its orders.
TTradeAnswer SettlePasswordChange(const TTradeAnswer& answer, const QString& oldPassword,
                                  const QString& newPassword,
                                  const std::function<bool(const QString& password)>& counts);

struct TLoginResult {
    bool Ok = false;
    QString Status;   // one line on how far it got
    QString Message;  // for the user's attention; may be empty
};

/// The accounts that are logged in, all at the server of the first, and what that server told about its
/// codes. Accounts are only added. User-interface thread.
class TTradeSession : public QObject {
    Q_OBJECT
public:
    /// Settings stand in the folder of the program.
    explicit TTradeSession(QObject* parent = nullptr);

    /// Blocks for the requests; `tell` hears of each step. The first account also loads the code list. An
    /// account that is logged in already gets a new login and this password; all else stays as it is.
    TLoginResult Login(const QString& server, const QString& user, const QString& password,
                       const std::function<void(const QString&)>& tell);

    const std::vector<TTradeAccount>& Accounts() const { return accounts_; }
    QStringList AccountNames() const;
    /// The old one as the user typed it: it may have been changed elsewhere.
    TTradeAnswer ChangePassword(int account, const QString& oldPassword, const QString& newPassword);
    /// Of all accounts; meaningless without one.
    ECounterType Type() const { return ECounterType(server_.JK); }
    /// Host and port of the counter, by which settings know it again.
    QString CounterName() const { return server_.Host.toLower() + u':' + QString::number(server_.TradePort); }

    const QStringList& TradeCodes() const { return tradeCodes_; }
    const std::vector<TCodeGroup>& CodeGroups() const { return groups_; }

    TServerList& Servers() { return servers_; }
    TCounterHub& Hub() { return hub_; }
    const TCounterHub& Hub() const { return hub_; }

Q_SIGNALS:
    void AccountAdded();
    /// It has a new login or password.
    void AccountRenewed(const QString& account);
    /// The counter refuses its requests, and a login by itself didn't help at once. It is tried again, unless
    /// the password is refused. Told once for each login.
    void LoginLost(const QString& account, const QString& answer);
    /// The counter has listed other codes or groups than before.
    void CodesChanged();

private:
    void TakeRefusal(const QString& user, const QString& password, const QString& answer, qint64 askedAt);
    /// Logs in again with the password that is kept: a counter that was restarted at night knows nobody.
    void Renew(const QString& user);
    void TakeRenewal(const QString& user, const TTradeAnswer& answer);
    void TellLoss(TTradeAccount& account, const QString& answer);
    void SetRenewed(TTradeAccount& account, const QString& password);
    /// Why it failed; empty when the lists are there.
    QString LoadCodes(TCommon& common, const std::function<void(const QString&)>& tell);
    /// New contracts come at an hour that the counter chooses: asks every hour, and when it was away.
    void AskCodes();

    TServerList servers_;
    TCounterHub hub_;
    std::vector<TTradeAccount> accounts_;
    TServerParam server_;
    QStringList tradeCodes_;
    std::vector<TCodeGroup> groups_;
    QTimer renewal_;  // of the codes
};

}  // namespace trading
