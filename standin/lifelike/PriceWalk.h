#pragma once

#include <vector>

#include "standin/lifelike/Noise.h"
#include "standin/TradeCourse.h"

namespace standin {

/// What all days of a code have in common.
struct TLifelikeCode {
    TLifelikeCode(const TInstrument& instrument, int minutesPerDay);

    TInstrument Instrument;
    TCodeNoise Noise;
    double Swing;      // how far the price usually goes in a day, as a part of it
    double DayTrades;  // in a usual day
    double Pieces;     // of a usual trade
};

/// The way of the price through one day, from minute to minute. Days are numbered without the weekends.
class TPriceWalk {
public:
    TPriceWalk(const TLifelikeCode& code, const TDayClock& clock, int dayNumber);

    int Minutes() const { return int(bustle_.size()); }
    /// How restless the day is, around 1.
    double Mood() const { return mood_; }
    /// How busy a minute is, around 1.
    double Bustle(int minute) const { return bustle_[size_t(minute)]; }
    /// Logarithm of the price, over the base price, at the start of a minute; the last one is the day's end.
    double Level(int minute) const { return level_[size_t(minute)]; }

private:
    /// Between that day and the one before.
    double LevelBefore(int dayNumber) const;
    void SpreadBustle(const TDayClock& clock);
    /// Fills in the levels between two minutes, with the freedom that the bustle there gives.
    void WalkBetween(int from, int to);
    void AddWaves();

    const TLifelikeCode& code_;
    const int dayNumber_;
    double mood_ = 1;
    std::vector<double> bustle_, level_;
    std::vector<double> variance_;  // of all minutes before
};

}  // namespace standin
