#pragma once

#include <map>

#include "trading/auto/AutoPort.h"
#include "trading/auto/AutoTables.h"

namespace trading {

/// Tells the user what he must know of positions with stop or profit levels. Their state is compared with
/// what he was told last. He gets a message if things are worse than he knows, or if the last message isn't
/// true any more; it always describes the whole position as it is now.
///
/// What he orders, cancels and deals himself is no news. Good news waits for some seconds, as does an order
/// that no list could contain yet: both may change in a moment.
class TPositionAlerts {
public:
    TPositionAlerts(IAutoPort& port, const TAutoTables& tables) : port_(port), tables_(tables) {}

    /// To be called once a second.
    void Tick();

private:
    struct TTold {
        TPositionState State;
        // When the position began to differ from `State`; 0: it doesn't.
        qint64 Since = 0, BoundSince = 0, FreeSince = 0;
        int LoggedDeals = 0, LoggedBehind = 0;
        bool HasParted = false;  // whether `Since` counts from when the price has left a level
    };
    void TellOpen(const TPositionState& now, TTold& told);
    void TellBound(const TPositionState& now, TTold& told);
    /// Closing takes lots without levels first, while the user may have meant those with a stop.
    void TellKept(const TPositionState& now, TTold& told);
    void Log(const TPositionState& now, TTold& told);
    QString GetReason(const TPositionState& now, const TPositionState& told) const;

    IAutoPort& port_;
    const TAutoTables& tables_;
    std::map<std::tuple<QString, QString, EBuySell>, TTold> told_;
};

}  // namespace trading
