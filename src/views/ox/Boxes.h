#pragma once

#include <vector>

#include "foundation/Times.h"

namespace views {

struct TOXPoint {
    foundation::TSec1900 Time = 0;
    qint32 Price = 0;  // scaled
};

/// One whole box that a price has passed.
struct TOXBox {
    foundation::TSec1900 Time = 0;
    qint32 Price = 0;
    int Column = 0;  // from 1
    qint64 Level = 0;
    int Direction = 0;  // 1 in a rising column, -1 in a falling one
};

/// Point-and-figure: prices in their order become columns of rising and falling boxes. A move against the
/// column counts once it has passed `reversal` boxes.
///
/// Levels count from a price of 0, and below it, so that columns have one shape whichever prices came first.
class TOXBoxes {
public:
    static constexpr size_t MaxBoxes = 1000000;

    /// `size`: of a box, in steps of the scaled price; both at least 1.
    void Start(qint64 size, int reversal);
    void Add(const TOXPoint& point);
    /// In place of the newest one, which has not ended yet.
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
    TState state_, before_;  // after the newest point, and without it
    size_t boxesBefore_ = 0;
};

}  // namespace views
