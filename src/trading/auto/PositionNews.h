#pragma once

#include <map>

#include "trading/auto/AutoSender.h"

namespace trading {

/// Tells the user what he must know of the positions that stops and profits are for. It compares what becomes
/// of them with what he was told last, and speaks when things are worse than he knows or that isn't true any
/// more: always of the whole position as it is now. What he orders, cancels and deals himself he knows. What
/// may be over in a moment waits some seconds: good news, and an order that no list could tell of yet.
class TPositionNews {
public:
    TPositionNews(IAutoPort& port, const TAutoTables& tables) : port_(port), tables_(tables) {}

    /// Once a second.
    void Tick();

private:
    struct TTold {
        TPositionState State;
        qint64 Since = 0, BoundSince = 0;  // when it began to differ; 0: it doesn't
        int LoggedDeals = 0, LoggedBehind = 0;
    };
    void TellOpen(const TPositionState& now, TTold& told);
    void TellBound(const TPositionState& now, TTold& told);
    void Log(const TPositionState& now, TTold& told);
    QString GetReason(const TPositionState& now, const TPositionState& told) const;

    IAutoPort& port_;
    const TAutoTables& tables_;
    std::map<std::tuple<QString, QString, EBuySell>, TTold> told_;
};

}  // namespace trading
