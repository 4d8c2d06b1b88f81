#pragma once

#include <QString>

namespace tradeprog {

/// Decides whether the price of an order that is being entered is the user's or the market's. Texts go in and
/// come back as the price box is to show them; the market's is empty while no living quote has one.
class TPriceFollower {
public:
    /// Another code, or the user has come to the price. `automatic`: he wants the market's.
    void Begin(bool automatic) { source_ = automatic ? ESource::Market : ESource::User; }
    void Enter(bool automatic) {
        if (source_ != ESource::Next) Begin(automatic);
    }
    /// He has typed a price, or chosen one.
    void SetByUser() { source_ = ESource::User; }
    /// The market's price as soon as there is one, and then no other.
    void TakeNext() { source_ = ESource::Next; }
    /// The first press takes the market's price and keeps it, the next one goes on following.
    QString Toggle(const QString& text, const QString& market);

    /// Whenever the market or the focus has moved.
    QString Update(const QString& text, const QString& market, bool hasFocus);
    /// The price moves by itself.
    bool IsFollowing() const { return isFollowing_; }

private:
    enum class ESource { User, Market, Next };

    ESource source_ = ESource::Market;
    bool isFollowing_ = false;
};

}  // namespace tradeprog
