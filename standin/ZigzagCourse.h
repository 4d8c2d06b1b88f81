#pragma once

#include "standin/TradeCourse.h"

namespace standin {

/// A trade every ten seconds, at prices that go up and down evenly. Any sum over a day takes only a few
/// additions, so thousands of codes are cheap.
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
