#pragma once

#include <functional>

#include "trading/CodeGroups.h"
#include "trading/Common.h"
#include "trading/ServerList.h"

namespace trading {

struct TTradeAccount {
    QString Name;
    QString Password;  // in memory only: never shown, logged or stored
    std::shared_ptr<TCommon> Common;
};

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

    /// Blocks for the requests; `tell` hears of each step. The first account also loads the code list.
    TLoginResult Login(const QString& server, const QString& user, const QString& password,
                       const std::function<void(const QString&)>& tell);

    const std::vector<TTradeAccount>& Accounts() const { return accounts_; }
    QStringList AccountNames() const;
    /// Without an answer, a login with the new one shows whether it counts: an account that goes on with the
    /// wrong one could not even cancel its orders.
    TTradeAnswer ChangePassword(int account, const QString& password);
    /// Of all accounts; meaningless without one.
    ECounterType Type() const { return ECounterType(server_.JK); }

    const QStringList& TradeCodes() const { return tradeCodes_; }
    const std::vector<TCodeGroup>& CodeGroups() const { return groups_; }

    TServerList& Servers() { return servers_; }
    TCounterHub& Hub() { return hub_; }
    const TCounterHub& Hub() const { return hub_; }

Q_SIGNALS:
    void AccountAdded();

private:
    /// Why it failed; empty when the lists are there.
    QString LoadCodes(TCommon& common, const std::function<void(const QString&)>& tell);

    TServerList servers_;
    TCounterHub hub_;
    std::vector<TTradeAccount> accounts_;
    TServerParam server_;
    QStringList tradeCodes_;
    std::vector<TCodeGroup> groups_;
};

}  // namespace trading
