#pragma once

#include <QAction>

#include "tradedesk/TradeDesk.h"
#include "tradescripts/ScriptEngine.h"

namespace tradescripts {

/// Trading scripts as a part of the trading window: the button 程序化交易, the box 执行程序化脚本, the quotes
/// that scripts run on and their orders, which go out on every account.
class TScriptDesk : public QObject {
    Q_OBJECT
public:
    explicit TScriptDesk(tradedesk::ITradeDesk& desk);

private:
    void ShowManager();
    void SwitchOn(bool on);
    void WatchCodes();
    /// Logs, once, which scripts are switched on and can't run.
    void TellIdleScripts();
    void TakeChange(const datacenter::TDailyHQ& change);
    /// Places of the accounts whose login counts: an order on another one would only use up the limit.
    std::vector<int> GetAccounts() const;
    void FeedScripts();
    void PlaceScriptOrder(const TScriptOrder& order, const TAnswered& answered);

    tradedesk::ITradeDesk& desk_;
    TScriptEngine engine_;
    QAction manage_, run_;
    QWidget* box_;
    QHash<datacenter::TQuoteCode, QString> tradeCodes_;
    QSet<datacenter::TQuoteCode> changed_;  // since scripts were last fed
    QSet<datacenter::TQuoteCode> missed_;   // changed while their prices were old
    QSet<QString> toldIdle_;                // since scripts were switched on
};

}  // namespace tradescripts
