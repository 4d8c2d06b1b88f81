#pragma once

#include <QTimer>

#include <map>

#include "trading/auto/CounterCompare.h"
#include "trading/auto/PriceRules.h"
#include "trading/TradeSession.h"

namespace trading {

/// Hands the counter's reports on, and asks for its lists wherever one may be missing. Each account is asked
/// by itself: one that hangs delays no other.
class TCounterWatch : public QObject {
    Q_OBJECT
public:
    TCounterWatch(TTradeSession& session, IAutoPort& port, TOrderBook& book, TAutoTables& tables,
                  TPriceRules& rules);

    /// For the lists of all accounts, soon.
    void Ask();
    /// Some are on their way.
    bool IsAsking() const;
    /// Now and then: a day may have ended.
    void Tick();

private:
    static constexpr int LongSilence = 3;  // questions without an answer
    struct TAccount {
        QTimer Wait;
        bool IsAsking = false, IsWanted = false;
        int Failures = 0;          // in a row
        int TellAt = LongSilence;  // so many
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
