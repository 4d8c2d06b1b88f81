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
    bool IsLost = false;  // the counter refuses its requests until the next login
    bool IsLossTold = false;
    qint64 RenewedAt = 0;  // the last automatic login
};

/// Finds out whether a password change has worked whose answer was lost: `counts` tries to log in with a
/// password. If the program kept the wrong one, the account could not even cancel its orders.
TTradeAnswer SettlePasswordChange(const TTradeAnswer& answer, const QString& oldPassword,
                                  const QString& newPassword,
                                  const std::function<bool(const QString& password)>& counts);

struct TLoginResult {
    bool Ok = false;
    QString Status;   // the result in one line
    QString Message;  // what else to tell the user; may be empty
};

/// The accounts that are logged in, and the codes that can be traded. All accounts are at the server of the
/// first one. They are only added, never removed. User-interface thread.
class TTradeSession : public QObject {
    Q_OBJECT
public:
    /// Settings are read from the program's folder.
    explicit TTradeSession(QObject* parent = nullptr);

    /// Logs an account in, and waits for the answers; `tell` is called with each step. The first account also
    /// loads the code list. An account that is logged in already gets a new login and this password; nothing
    /// else changes.
    TLoginResult Login(const QString& server, const QString& user, const QString& password,
                       const std::function<void(const QString&)>& tell);

    const std::vector<TTradeAccount>& Accounts() const { return accounts_; }
    QStringList AccountNames() const;
    /// `oldPassword` is sent as the user has typed it, as the password may have been changed elsewhere.
    TTradeAnswer ChangePassword(int account, const QString& oldPassword, const QString& newPassword);
    /// The kind of counter, the same for all accounts. Undefined without an account.
    ECounterType Type() const { return ECounterType(server_.JK); }
    /// Host and port of the counter, by which settings recognise it.
    QString CounterName() const { return server_.Host.toLower() + u':' + QString::number(server_.TradePort); }

    const QStringList& TradeCodes() const { return tradeCodes_; }
    const std::vector<TCodeGroup>& CodeGroups() const { return groups_; }

    TServerList& Servers() { return servers_; }
    TCounterHub& Hub() { return hub_; }
    const TCounterHub& Hub() const { return hub_; }

    /// Loads the codes again in the background. Also done every hour, as a counter may add contracts at any
    /// time, and after a broken connection.
    void AskCodes();

Q_SIGNALS:
    void AccountAdded();
    /// The account has a new login or password.
    void AccountRenewed(const QString& account);
    /// The counter refuses the account's requests, and no automatic login has helped at once. Further logins
    /// are tried, unless the password was refused. Emitted once for each lost login.
    void LoginLost(const QString& account, const QString& answer);
    /// The counter's codes or product groups have changed.
    void CodesChanged();

private:
    void TakeRefusal(const QString& user, const QString& password, const QString& answer, qint64 askedAt);
    /// Logs the account in again with its present password, for example after a restart of the counter at
    /// night.
    void Renew(const QString& user);
    void TakeRenewal(const QString& user, const TTradeAnswer& answer);
    void TellLoss(TTradeAccount& account, const QString& answer);
    void SetRenewed(TTradeAccount& account, const QString& password);
    /// Returns why it failed; an empty text if the lists were loaded.
    QString LoadCodes(TCommon& common, const std::function<void(const QString&)>& tell);

    TServerList servers_;
    TCounterHub hub_;
    std::vector<TTradeAccount> accounts_;
    TServerParam server_;
    QStringList tradeCodes_;
    std::vector<TCodeGroup> groups_;
    QTimer renewal_;  // for `AskCodes`
};

}  // namespace trading
