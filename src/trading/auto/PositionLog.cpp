#include "trading/auto/PositionLog.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>
#include <utility>

namespace trading {

void TPositionLog::Add(const TPositionEvent& step, qint64 at) {
    notes_.push_back({step, notes_.empty() ? at : std::max(at, notes_.back().At)});
}

void TPositionLog::AddLate(const TPositionEvent& step, qint64 at) {
    Insert({step, at});
}

void TPositionLog::Insert(const TNote& note) {
    const auto place = std::ranges::upper_bound(notes_, note.At, {}, &TNote::At);
    if (place != notes_.end()) EvaluateAgain();
    notes_.insert(place, note);
}

void TPositionLog::Shrink(EPositionEvent what, TLedgerId deal, int& quantity) {
    for (TNote& note : std::views::reverse(notes_)) {
        if (quantity == 0) break;
        if (note.Deal != deal || (deal == TLedgerId::None && note.Step.What != what)) continue;
        const int off = std::min(note.Step.Quantity, quantity);
        note.Step.Quantity -= off;
        quantity -= off;
    }
    EvaluateAgain();
}

void TPositionLog::AddDeal(TLedgerId order, bool isOpening, int quantity, qint64 at) {
    const EPositionEvent what = isOpening ? EPositionEvent::Opened : EPositionEvent::Closed;
    if (quantity > 0) {
        Insert({{what, TOrderId::None, quantity}, at, order});
        if (at < newest_.At) return;
        if (at > newest_.At) newest_ = {at};
        (isOpening ? newest_.Opened : newest_.Closed) += quantity;
        return;
    }
    newest_ = {};
    quantity = -quantity;
    Shrink(what, order, quantity);
}

const TPositionLots& TPositionLog::GetPositionLots() const {
    if (evaluated_ == 0) positionLots_ = {};
    for (; evaluated_ < notes_.size(); ++evaluated_) {
        const TNote& note = notes_[evaluated_];
        TPositionEvent step = note.Step;
        if (note.Deal != TLedgerId::None) step.Lot = lotOf_(note.Deal);
        ApplyPositionEvent(positionLots_, step);
    }
    return positionLots_;
}

bool TPositionLog::IsComplete() const {
    const auto isGain = [](const TNote& note) {
        return note.Step.What == EPositionEvent::Opened || note.Step.What == EPositionEvent::Found;
    };
    return wasCompared_ && GetPositionLots().Missing == 0 && std::ranges::any_of(notes_, isGain);
}

bool TPositionLog::Compare(int quantity, qint64 askedAt, bool isSure) {
    const TPositionLots& positionLots = GetPositionLots();
    const int lag = positionLots.Total() - quantity, lacking = lag - positionLots.Closing();
    if (!isSure) {
        if (lacking <= 0) differs_ = std::max(differs_, 0);
        return false;
    }
    if (lag > lacks_) lacksAt_ = askedAt;
    lacks_ = lag;
    // If the first list has more lots than the log, they are from before the program's start. A later list
    // may just lack the newest closing deals.
    const bool isFirst = !std::exchange(wasCompared_, true) && lag < 0;
    behind_ = -newest_.Closed <= lag && lag <= newest_.Opened && !isFirst ? lag : 0;
    int more = behind_ == 0 ? std::max(-lag, 0) : 0;
    if (more > 0) Shrink(EPositionEvent::Missing, TLedgerId::None, more);
    const int differs = behind_ == 0 && lacking > 0 ? -lacking : more;
    if (differs == 0) {
        differs_ = 0;
        return true;
    }
    const bool isSecond = differs_ != 0 && (differs_ > 0) == (differs > 0);
    if (!isSecond) differsAt_ = askedAt;
    if (!isSecond || std::abs(differs) < std::abs(differs_)) differs_ = differs;
    if (!isFirst && askedAt < differsAt_ + SecondLook) return false;
    if (differs > 0) {
        Add({EPositionEvent::Found, TOrderId::None, differs_}, askedAt);
    } else {
        // Free lots that only an earlier list had were never there. What was opened since the first of these
        // lists isn't missing.
        int found = std::min(-differs_, positionLots.Free);
        const int others = -differs_ - found;
        Shrink(EPositionEvent::Found, TLedgerId::None, found);
        if (const int missing = others + found; missing > 0)
            AddLate({EPositionEvent::Missing, TOrderId::None, missing}, lacksAt_);
        lacks_ = 0;
        newest_.Closed = 0;  // a list that lacks lots does know the newest closing deals
    }
    differs_ = 0;
    return true;
}

}  // namespace trading
