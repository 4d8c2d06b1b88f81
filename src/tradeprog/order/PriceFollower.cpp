#include "tradeprog/order/PriceFollower.h"

namespace tradeprog {

QString TPriceFollower::Toggle(const QString& text, const QString& market) {
    if (market.isEmpty()) {
        source_ = ESource::Next;
        return QStringLiteral("0");  // no outdated price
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
    // When the market price is gone, its last value goes too: the user hasn't chosen it.
    return wasFollowing && hasFocus && market.isEmpty() ? QStringLiteral("0") : text;
}

}  // namespace tradeprog
