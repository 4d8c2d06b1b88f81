#pragma once

#include "standin/TradeCourse.h"

namespace standin {

/// A trade every ten seconds, at prices that go up and down in triangles. Any sum over a day takes a few
/// additions, so thousands of codes cost nothing.
class TZigzagCourse : public ITradeCourse {
public:
    explicit TZigzagCourse(const TInstrument& instrument) : instrument_(instrument) {}

    std::shared_ptr<const IDayTrades> Day(const TDayClock& clock) const override;
    int DaysKept(datacenter::EPeriodKind kind) const override;
    int Pace() const override;

private:
    const TInstrument instrument_;
};

}  // namespace standin
