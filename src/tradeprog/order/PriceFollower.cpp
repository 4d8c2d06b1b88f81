#include "tradeprog/order/PriceFollower.h"

namespace tradeprog {

QString TPriceFollower::Toggle(const QString& text, const QString& market) {
    if (market.isEmpty()) {
        source_ = ESource::Next;
        return QStringLiteral("0");  // not a price of before
    }
    source_ = source_ != ESource::Market && text == market ? ESource::Market : ESource::User;
    return market;
}

QString TPriceFollower::Update(const QString& text, const QString& market, bool hasFocus) {
    if (source_ == ESource::Next && !market.isEmpty()) {
        source_ = ESource::User;
        isFollowing_ = false;
        return market;
    }
    const bool wasFollowing = isFollowing_;
    isFollowing_ = source_ == ESource::Market && hasFocus && !market.isEmpty();
    if (isFollowing_) return market;
    // Nobody chose the price that still stands there.
    return wasFollowing && hasFocus && market.isEmpty() ? QStringLiteral("0") : text;
}

}  // namespace tradeprog
