#pragma once

#include <QString>

namespace tradeprog {

/// Decides whether the price field of an order keeps the user's price or follows the market. The functions
/// get the field's text and return the new one. `market` is empty while there is no live price.
class TPriceFollower {
public:
    /// `Begin` is for a new code, `Enter` for a user who enters the price field. `automatic`: the field
    /// follows the market.
    void Begin(bool automatic) { source_ = automatic ? ESource::Market : ESource::User; }
    void Enter(bool automatic) {
        if (source_ != ESource::Next) Begin(automatic);
    }
    /// The user has typed or chosen a price.
    void SetByUser() { source_ = ESource::User; }
    /// Takes the next market price once, and then keeps it.
    void TakeNext() { source_ = ESource::Next; }
    /// The first call takes the market price and keeps it, the next one follows the market.
    QString Toggle(const QString& text, const QString& market);

    /// To be called when the market price or the focus has changed.
    QString Update(const QString& text, const QString& market, bool hasFocus);
    /// Whether the price changes with the market at present.
    bool IsFollowing() const { return isFollowing_; }

private:
    enum class ESource { User, Market, Next };

    ESource source_ = ESource::Market;
    bool isFollowing_ = false;
};

}  // namespace tradeprog
