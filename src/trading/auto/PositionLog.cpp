#include "trading/auto/PositionLog.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>
#include <utility>

namespace trading {

void TPositionLog::Append(TNote note) {
    if (!notes_.empty()) note.At = std::max(note.At, notes_.back().At);
    notes_.push_back(note);
}

void TPositionLog::Add(const TCoverStep& step, qint64 at) {
    Append({step, at});
}

void TPositionLog::AddLate(const TCoverStep& step, qint64 at) {
    Insert({step, at});
}

bool TPositionLog::Insert(const TNote& note) {
    const auto place = std::ranges::upper_bound(notes_, note.At, {}, &TNote::At);
    const bool isNewest = place == notes_.end();
    notes_.insert(place, note);
    if (!isNewest) Refold();
    return isNewest;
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

void TPositionLog::AddDeal(TBookId order, bool isOpening, int quantity, qint64 at) {
    const ECover what = isOpening ? ECover::Opened : ECover::Closed;
    if (quantity > 0) {
        if (Insert({{what, TOrderId::None, quantity}, at, order}))
            newestDeal_ = isOpening ? quantity : -quantity;
        return;
    }
    newestDeal_ = 0;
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

bool TPositionLog::Compare(int quantity, qint64 askedAt, bool isSure) {
    const TCover& cover = Cover();
    const int total = cover.Total(), lacking = total - cover.Closing() - quantity;
    if (!isSure) {
        if (lacking <= 0) differs_ = std::max(differs_, 0);
        return false;
    }
    // What was held before the program's time is no sale that the first list lacks.
    const bool isFirst = !std::exchange(wasCompared_, true) && quantity > total;
    behind_ = total - quantity == newestDeal_ && !isFirst ? newestDeal_ : 0;
    int more = behind_ == 0 ? std::max(quantity - total, 0) : 0;
    if (more > 0) Shrink(ECover::Missing, TBookId::None, more);
    const int differs = behind_ == 0 && lacking > 0 ? -lacking : more;
    if (differs == 0 || (differs > 0) != (differs_ > 0) || differs_ == 0) {
        differs_ = differs;
        differsAt_ = askedAt;
    } else if (std::abs(differs) < std::abs(differs_)) {
        differs_ = differs;
    }
    if (differs == 0) return true;
    if (!isFirst && askedAt < differsAt_ + SecondLook) return false;
    Add({differs > 0 ? ECover::Found : ECover::Missing, TOrderId::None, std::abs(differs_)}, askedAt);
    if (differs < 0) newestDeal_ = std::max(newestDeal_, 0);  // lists that lack more know of what was closed
    differs_ = 0;
    return true;
}

}  // namespace trading
