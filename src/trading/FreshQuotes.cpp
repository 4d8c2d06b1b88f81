#include "trading/FreshQuotes.h"

namespace trading {

void TFreshQuotes::Look(const QList<datacenter::TQuoteCode>& codes) {
    if (holdUps_.Look()) {
        old_ = {codes.begin(), codes.end()};
        isAsking_ = false;
    }
    if (isAsking_) return;  // many codes open in the same second: the others are asked for together
    std::vector<datacenter::TQuoteCode> asked;
    for (const datacenter::TQuoteCode& code : std::as_const(old_))
        if (center_.IsLive(code)) asked.push_back(code);  // nobody waits for a server that is away
    if (asked.empty()) return;
    isAsking_ = true;
    center_.RefreshQuotes(asked, this, [this, asked, before = holdUps_.Count()](bool fresh) {
        if (holdUps_.Count() != before) return;
        isAsking_ = false;
        if (!fresh) return;  // the next look asks again
        for (const datacenter::TQuoteCode& code : asked)
            old_ -= code;
        Q_EMIT Came();
    });
}

}  // namespace trading
