#include "datacenter/LineDelay.h"

#include <algorithm>
#include <cstdlib>

namespace datacenter {

bool TLineDelay::Take(qint64 now, qint64 sentAt, bool isAnswer) {
    constexpr qint64 LongestStall = 3000;  // delays below this are ignored
    const qint64 delay = now - sentAt;
    const bool wasCurrent = IsCurrent();
    if (isAnswer && unanswered_ > 0) {
        --unanswered_;
        if (!wasCurrent) --awaited_;
    }
    if (std::abs(delay - steady_) >= LongestStall) {
        steady_ = delay;
        steadySince_ = now;
    }
    const bool isLate = delay - LongestStall >= usual_;
    if (wasCurrent && isLate) {
        Doubt(now);
        return false;
    }
    if (!wasCurrent && now < steadySince_ + patience_) {
        if (awaited_ > 0) return false;
        if (isLate && now >= askedAt_ + LongestStall) {  // the answer to the heartbeat was delayed as well
            Ask(now);
            return false;
        }
    }
    awaited_ = 0;
    usual_ = wasCurrent ? std::min(usual_, delay) : delay;  // minimum, as the delay may grow slowly
    return !wasCurrent;
}

}  // namespace datacenter
