#pragma once

#include <QObject>
#include <QSet>

#include "datacenter/DataCenter.h"
#include "platform/Clock.h"

namespace trading {

/// For whatever orders by itself when quotes come: which prices are still those from before a break of the
/// market, or before the program was held up. It asks for fresh ones, and until they are there the old ones
/// don't count.
class TFreshQuotes : public QObject {
    Q_OBJECT
public:
    explicit TFreshQuotes(datacenter::TQDataCenter& center) : center_(center) {}

    /// At least once a second, with all codes that are watched.
    void Look(const QList<datacenter::TQuoteCode>& codes);
    /// The code's market has just opened. An answer that is on its way may be from before.
    void SetOld(const datacenter::TQuoteCode& code) {
        old_ += code;
        asked_ -= code;
    }
    bool IsOld(const datacenter::TQuoteCode& code) const {
        return holdUps_.IsHeldUp() || isAllOld_ || old_.contains(code);
    }

Q_SIGNALS:
    void Came();

private:
    datacenter::TQDataCenter& center_;
    platform::THoldUps holdUps_;
    QSet<datacenter::TQuoteCode> old_, asked_;
    bool isAllOld_ = false;  // since a hold-up, also what is watched only now
    bool isAsking_ = false;
};

}  // namespace trading
