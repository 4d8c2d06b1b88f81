#pragma once

#include <vector>

#include "foundation/Times.h"

namespace views {

struct TOXPoint {
    foundation::TSec1900 Time = 0;
    qint32 Price = 0;  // scaled
};

/// A box that the price has passed completely.
struct TOXBox {
    foundation::TSec1900 Time = 0;
    qint32 Price = 0;
    int Column = 0;  // from 1
    qint64 Level = 0;
    int Direction = 0;  // 1 in a rising column, -1 in a falling one
};

/// Turns a series of prices into the columns of a point-and-figure chart, with rising and falling boxes. A
/// move in the other direction begins a new column when it has passed `reversal` boxes.
///
/// Levels are counted from price 0, so that the columns don't depend on where the prices begin.
class TOXBoxes {
public:
    static constexpr size_t MaxBoxes = 1000000;

    /// `size`: of a box, in units of the scaled price. Both values are at least 1.
    void Start(qint64 size, int reversal);
    void Add(const TOXPoint& point);
    /// Replaces the newest price, whose minute or bar hasn't ended yet.
    void ReplaceLast(const TOXPoint& point);

    const std::vector<TOXBox>& Boxes() const { return boxes_; }
    int ColumnCount() const { return state_.Column; }
    bool IsFull() const { return boxes_.size() >= MaxBoxes; }
    qint64 LevelOf(qint64 price) const;

private:
    struct TState {
        qint64 Level = 0;
        int Direction = 0, Column = 0;
        bool HasLevel = false;
    };

    qint64 size_ = 1;
    int reversal_ = 1;
    std::vector<TOXBox> boxes_;
    TState state_, before_;  // with and without the newest point
    size_t boxesBefore_ = 0;
};

}  // namespace views
