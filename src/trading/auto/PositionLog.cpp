#include "trading/auto/PositionLog.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace trading {

namespace {
constexpr qint64 SecondLook = 5000;
}

void TPositionLog::Shrink(ECover what, TBookId deal, int& quantity) {
    for (TNote& note : std::views::reverse(notes_)) {
        if (quantity == 0) break;
        if (note.Deal != deal || (deal == TBookId::None && note.Step.What != what)) continue;
        const int off = std::min(note.Step.Quantity, quantity);
        note.Step.Quantity -= off;
        quantity -= off;
    }
    Refold();
}

void TPositionLog::AddDeal(TBookId order, bool isOpening, int quantity) {
    const ECover what = isOpening ? ECover::Opened : ECover::Closed;
    newestDeal_ = quantity < 0 ? 0 : isOpening ? quantity : -quantity;
    if (quantity > 0) return notes_.push_back({{what, TOrderId::None, quantity}, order});
    quantity = -quantity;
    Shrink(what, order, quantity);
}

const TCover& TPositionLog::Cover() const {
    if (folded_ == 0) cover_ = {};
    for (; folded_ < notes_.size(); ++folded_) {
        const TNote& note = notes_[folded_];
        TCoverStep step = note.Step;
        if (note.Deal != TBookId::None) step.Lot = lotOf_(note.Deal);
        AddToCover(cover_, step);
    }
    return cover_;
}

bool TPositionLog::Compare(int quantity, qint64 askedAt) {
    const TCover& cover = Cover();
    const int total = cover.Total(), lacking = total - cover.Closing() - quantity;
    // The first list may have more because it was there before.
    const bool mayBeBehind = newestDeal_ > 0 || (newestDeal_ < 0 && isCompared_ && cover.Missing == 0);
    behind_ = mayBeBehind && total - quantity == newestDeal_ ? newestDeal_ : 0;
    if (behind_ != 0) {
        lessAt_ = 0;
        return true;
    }
    if (lacking > 0) {
        const bool isSecond = lessAt_ > 0;
        less_ = isSecond ? std::min(less_, lacking) : lacking;
        if (!isSecond) lessAt_ = askedAt;
        if (askedAt < lessAt_ + SecondLook) return false;
        Add({ECover::Missing, TOrderId::None, less_});
        lessAt_ = 0;
        return true;
    }
    lessAt_ = 0;
    const bool isFirst = !std::exchange(isCompared_, true);
    // What was there before the first list was there before everything else.
    int more = quantity - (isFirst ? total - cover.Excess : total);
    if (more <= 0) return true;
    Shrink(ECover::Missing, TBookId::None, more);
    if (more > 0)
        notes_.insert(isFirst ? notes_.begin() : notes_.end(),
                      {{ECover::Found, TOrderId::None, more}, TBookId::None});
    Refold();
    return true;
}

}  // namespace trading
