#pragma once

#include <vector>

#include "standin/lifelike/Noise.h"
#include "standin/TradeCourse.h"

namespace standin {

/// The values that all days of a code share.
struct TLifelikeCode {
    TLifelikeCode(const TInstrument& instrument, int minutesPerDay);

    TInstrument Instrument;
    TCodeNoise Noise;
    double Swing;      // usual price change in a day, as a fraction of the price
    double DayTrades;  // trades in a usual day
    double Pieces;     // lots in a usual trade
};

/// The price in each minute of one day. Day numbers leave out weekends.
class TPriceWalk {
public:
    TPriceWalk(const TLifelikeCode& code, const TDayClock& clock, int dayNumber);

    int Minutes() const { return int(bustle_.size()); }
    /// How volatile the day is; 1 is normal.
    double Mood() const { return mood_; }
    /// How busy the minute is; 1 is normal.
    double Bustle(int minute) const { return bustle_[size_t(minute)]; }
    /// The logarithm of price / base price at the start of a minute. The last one is for the end of the day.
    double Level(int minute) const { return level_[size_t(minute)]; }

private:
    /// The level between the day before and this one.
    double LevelBefore(int dayNumber) const;
    void SpreadBustle(const TDayClock& clock);
    /// Fills in the levels between two minutes with a random walk, which moves more in busy minutes.
    void WalkBetween(int from, int to);
    void AddWaves();

    const TLifelikeCode& code_;
    const int dayNumber_;
    double mood_ = 1;
    std::vector<double> bustle_, level_;
    std::vector<double> variance_;  // summed over all minutes before
};

}  // namespace standin
