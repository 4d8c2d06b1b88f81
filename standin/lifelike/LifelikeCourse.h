#pragma once

#include <array>
#include <vector>

#include "standin/lifelike/LifelikeDay.h"

namespace standin {

/// Trades that look like those of a real market: trends over weeks and months, gaps after a night, busy and
/// quiet hours, and volumes that grow with the price moves. Contracts of one product move together.
///
/// All random values come from a hash of code, day and minute, so they are the same each time. A whole day is
/// computed at once, in about 0.1 ms, and the latest days are cached. Not thread-safe.
class TLifelikeCourse : public ITradeCourse {
public:
    TLifelikeCourse(const TInstrument& instrument, const datacenter::TProductTradeTime& times);

    std::shared_ptr<const IDayTrades> Day(const TDayClock& clock) const override;
    int DaysKept(datacenter::EPeriodKind kind) const override;
    int Pace() const override { return 1; }

private:
    /// Numbers the trading days without gaps, so that prices change no more over a weekend than over a night.
    int TradingDayNumber(TSec1900 day) const;

    const TLifelikeCode code_;
    std::array<int, 7> daysBefore_{};  // by weekday from Monday: trading days earlier in the week
    int daysPerWeek_ = 0;
    mutable std::vector<std::shared_ptr<const TLifelikeDay>> recent_;  // cache, the last used first
};

}  // namespace standin
