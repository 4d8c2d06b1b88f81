#pragma once

#include <array>
#include <vector>

#include "standin/lifelike/LifelikeDay.h"

namespace standin {

/// Trades as a real market has them: trends over weeks and months, gaps over night, busy and quiet hours, and
/// volumes that follow the moves. Contracts of one product move together.
///
/// All of it is noise by numbers that a hash makes of code, day and minute. A day is worked out whole, in
/// about a tenth of a millisecond, and the days asked for last are kept. One thread.
class TLifelikeCourse : public ITradeCourse {
public:
    TLifelikeCourse(const TInstrument& instrument, const datacenter::TProductTradeTime& times);

    std::shared_ptr<const IDayTrades> Day(const TDayClock& clock) const override;
    int DaysKept(datacenter::EPeriodKind kind) const override;
    int Pace() const override { return 1; }

private:
    /// Counts the trading days alone, so that a weekend is no longer than a night.
    int TradingDayNumber(TSec1900 day) const;

    const TLifelikeCode code_;
    std::array<int, 7> daysBefore_{};  // Monday first: trading days of the week before that one
    int daysPerWeek_ = 0;
    mutable std::vector<std::shared_ptr<const TLifelikeDay>> recent_;  // the latest used first
};

}  // namespace standin
