#pragma once

#include <QAction>

#include "foundation/Dialogs.h"
#include "tradedesk/TradeDesk.h"
#include "tradescripts/ScriptEngine.h"

namespace tradescripts {

/// Adds trading scripts to the trading window: the button 程序化交易, the check box 执行程序化脚本, the
/// quotes that start scripts, and their orders, which are sent from every account.
class TScriptDesk : public QObject {
    Q_OBJECT
public:
    explicit TScriptDesk(tradedesk::ITradeDesk& desk);

private:
    void ShowManager();
    void SwitchOn(bool on);
    /// Logs and shows on which accounts scripts place their orders.
    void TellAccounts(const QString& text, foundation::EMessageKind kind);
    void WatchCodes();
    /// Tells the user once which scripts are switched on, but can't run.
    void TellIdleScripts();
    void TakeChange(const datacenter::TDailyHQ& change);
    /// Indexes of the accounts that are logged in. An order from another one would only use up the script's
    /// limit.
    std::vector<int> GetAccounts() const;
    void FeedScripts();
    /// The present quote, if it is live. One that is out of date is fed to the scripts later.
    std::optional<TScriptHQ> GetQuote(const datacenter::TQuoteCode& code);
    void PlaceScriptOrder(const TScriptOrder& order, const TAnswered& answered);

    tradedesk::ITradeDesk& desk_;
    TScriptEngine engine_;
    QAction manage_, run_;
    QWidget* box_;
    QHash<datacenter::TQuoteCode, QString> tradeCodes_;
    QSet<datacenter::TQuoteCode> changed_;  // since scripts last ran
    QSet<datacenter::TQuoteCode> missed_;   // changed while their quotes were out of date
    QSet<QString> toldIdle_;                // names that the user was told since scripts were switched on
};

}  // namespace tradescripts
