#include "views/ox/Boxes.h"

#include <algorithm>
#include <cstdlib>

namespace views {

void TOXBoxes::Start(qint64 size, int reversal) {
    size_ = std::max<qint64>(size, 1);
    reversal_ = std::max(reversal, 1);
    boxes_.clear();
    state_ = before_ = {};
    boxesBefore_ = 0;
}

qint64 TOXBoxes::LevelOf(qint64 price) const {
    return price >= 0 ? price / size_ : -((-price + size_ - 1) / size_);
}

void TOXBoxes::Add(const TOXPoint& point) {
    before_ = state_;
    boxesBefore_ = boxes_.size();
    const qint64 level = LevelOf(point.Price);
    if (!state_.HasLevel) {
        state_.Level = level;
        state_.HasLevel = true;
        return;
    }
    const qint64 move = level - state_.Level;
    if (move == 0 || IsFull()) return;
    const int direction = move > 0 ? 1 : -1;
    if (direction != state_.Direction) {
        if (std::abs(move) < reversal_) return;
        ++state_.Column;
        state_.Direction = direction;
    }
    const qint64 count = std::min<qint64>(std::abs(move), qint64(MaxBoxes - boxes_.size()));
    for (qint64 i = 0; i < count; ++i)
        boxes_.push_back({point.Time, point.Price, state_.Column, level - i * direction, direction});
    state_.Level = level;
}

void TOXBoxes::ReplaceLast(const TOXPoint& point) {
    boxes_.resize(boxesBefore_);
    state_ = before_;
    Add(point);
}

}  // namespace views
