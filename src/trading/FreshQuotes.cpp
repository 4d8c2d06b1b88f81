#include "trading/FreshQuotes.h"

namespace trading {

void TFreshQuotes::Look(const QList<datacenter::TQuoteCode>& codes) {
    if (holdUps_.Look()) {
        isAllOld_ = true;
        isAsking_ = false;
    }
    if (isAllOld_) old_ += QSet(codes.begin(), codes.end());
    if (isAsking_) return;  // many codes open in the same second: the others are asked for together
    asked_.clear();
    for (const datacenter::TQuoteCode& code : std::as_const(old_))
        if (center_.IsLive(code)) asked_ += code;  // nobody waits for a server that is away
    if (asked_.isEmpty()) return;
    isAsking_ = true;
    const auto take = [this, before = holdUps_.Count()](bool fresh) {
        if (holdUps_.Count() != before) return;
        isAsking_ = false;
        if (!fresh) return;  // the next look asks again
        isAllOld_ = false;
        old_ -= asked_;
        Q_EMIT Came();
    };
    center_.RefreshQuotes({asked_.begin(), asked_.end()}, this, take);
}

}  // namespace trading
