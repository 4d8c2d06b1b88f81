#include "trading/auto/PositionLog.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace trading {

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
    behind_ = total - quantity == newestDeal_ ? newestDeal_ : 0;
    if (behind_ == 0 && lacking > 0) {
        const bool isSecond = lessAt_ > 0;
        less_ = isSecond ? std::min(less_, lacking) : lacking;
        if (!isSecond) lessAt_ = askedAt;
        if (askedAt < lessAt_ + SecondLook) return false;
        Add({ECover::Missing, TOrderId::None, less_});
        newestDeal_ = std::max(newestDeal_, 0);  // lists that lack more know of what was closed
    }
    lessAt_ = 0;
    int more = behind_ == 0 ? quantity - total : 0;
    if (more <= 0) return true;
    Shrink(ECover::Missing, TBookId::None, more);
    if (more > 0) Add({ECover::Found, TOrderId::None, more});
    return true;
}

}  // namespace trading
