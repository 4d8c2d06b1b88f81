#pragma once

#include <QTimer>

#include <map>

#include "trading/auto/CounterCompare.h"
#include "trading/auto/PriceRules.h"
#include "trading/TradeSession.h"

namespace trading {

/// Passes on the counter's reports, and loads its lists whenever a report may be missing. Each account has
/// requests of its own, so that a slow one doesn't delay the others.
class TCounterWatch : public QObject {
    Q_OBJECT
public:
    TCounterWatch(TTradeSession& session, IAutoPort& port, TOrderLedger& ledger, TAutoTables& tables,
                  TPriceRules& rules);

    /// Loads the lists of all accounts soon.
    void Ask();
    /// Whether lists are being loaded.
    bool IsAsking() const;
    /// To be called regularly, as a trading day may have ended.
    void Tick();

private:
    static constexpr int LongSilence = 3;  // failed requests in a row
    struct TAccount {
        QTimer Wait;
        bool IsAsking = false, IsWanted = false;
        int Failures = 0;          // failed requests in a row
        int TellAt = LongSilence;  // the number of failures at which the user is told
    };

    void AskAfterBreak();
    void TakeEvent(const TCounterEvent& event);
    void AskSoon(const QString& name, int wait);
    void AskNow(const QString& name);
    void TakeLists(const QString& name, const TCounterLists& lists);
    void TellFailure(const QString& name, const QString& answer);

    TTradeSession& session_;
    IAutoPort& port_;
    TAutoTables& tables_;
    TPriceRules& rules_;
    TCounterCompare compare_;
    std::map<QString, TAccount> accounts_;
};

}  // namespace trading
