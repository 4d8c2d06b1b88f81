#include "standin/lifelike/PriceWalk.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace standin {

namespace {

constexpr int MinutesPerDay = 1440;
constexpr int TradesPerMinute = 6;  // on average

/// How busy each minute of the day is, for any market.
const std::array<float, MinutesPerDay>& UsualBustle() {
    static const std::array<float, MinutesPerDay> bustle = [] {
        constexpr struct {
            int Minute;
            double Level;
        } points[] = {{0, .8},    {150, .6},   {300, .5},   {480, .7},  {539, .8}, {540, 2.4},
                      {555, 1.5}, {600, 1.0},  {660, .8},   {689, .9},  {750, .6}, {809, .7},
                      {810, 1.7}, {825, 1.1},  {870, 1.0},  {899, 2.0}, {930, .8}, {1140, .7},
                      {1259, .9}, {1260, 2.0}, {1280, 1.2}, {1380, .9}, {1440, .8}};
        std::array<float, MinutesPerDay> levels{};
        for (size_t i = 1; i < std::size(points); ++i)
            for (int minute = points[i - 1].Minute; minute < points[i].Minute; ++minute)
                levels[size_t(minute)] = float(std::lerp(
                    points[i - 1].Level, points[i].Level,
                    double(minute - points[i - 1].Minute) / (points[i].Minute - points[i - 1].Minute)));
        return levels;
    }();
    return bustle;
}

}  // namespace

TLifelikeCode::TLifelikeCode(const TInstrument& instrument, int minutesPerDay)
    : Instrument(instrument),
      Noise(instrument.Record),
      Swing(std::max(0.011, 15.0 * instrument.PriceStep / instrument.BasePrice)),
      DayTrades(std::max(1, minutesPerDay * TradesPerMinute)) {
    // Limits the lots per trade, so that the amount of a whole day fits into 32 bits.
    const double price = instrument.BasePrice / std::pow(10, instrument.Record.Decimals);
    Pieces = std::clamp(2.5e8 / price / DayTrades, 1.0, 15.0);
}

TPriceWalk::TPriceWalk(const TLifelikeCode& code, const TDayClock& clock, int dayNumber)
    : code_(code), dayNumber_(dayNumber) {
    mood_ = std::exp(0.5 * TWave(code.Noise, EUse::Mood, 0, 17).At(dayNumber) +
                     0.4 * TWave(code.Noise, EUse::Mood, 1, 3).At(dayNumber));
    SpreadBustle(clock);
    if (Minutes() == 0) return;
    const double closed = std::sqrt(1 - double(Minutes()) / MinutesPerDay);
    const double gap = 0.5 * code.Swing * mood_ * closed * code.Noise.Bell(EUse::Gap, quint64(dayNumber), 0);
    level_.assign(size_t(Minutes()) + 1, 0);
    level_.front() = LevelBefore(dayNumber) + gap;
    level_.back() = LevelBefore(dayNumber + 1);
    WalkBetween(0, Minutes());
    AddWaves();
}

double TPriceWalk::LevelBefore(int dayNumber) const {
    // Adds waves with periods from a day to four years. Each is higher than the next shorter one by the
    // square root of 2, as in a random walk.
    double level = 0;
    for (int octave = 0; octave <= 10; ++octave)
        level += std::pow(2, octave / 2.0) *
                 TWave(code_.Noise, EUse::Octave, quint64(octave), 1 << octave).At(dayNumber);
    return 0.65 * code_.Swing * level;
}

void TPriceWalk::SpreadBustle(const TDayClock& clock) {
    variance_.push_back(0);
    TWave bursts(code_.Noise, EUse::Burst, quint64(dayNumber_), 11);
    for (const auto& session : clock.Sessions)
        for (int minute = session.Start; minute < session.Stop; ++minute) {
            bustle_.push_back(UsualBustle()[size_t(minute)] * std::exp(0.45 * bursts.At(minute)));
            // The price may jump after a break, as if it had moved in the meantime.
            const double catchUp = minute == session.Start ? 7 : 1;
            variance_.push_back(variance_.back() + catchUp * bustle_.back() * bustle_.back());
        }
}

void TPriceWalk::WalkBetween(int from, int to) {
    if (to - from < 2) return;
    const int middle = (from + to) / 2;
    const double left = variance_[size_t(middle)] - variance_[size_t(from)],
                 right = variance_[size_t(to)] - variance_[size_t(middle)];
    const double freedom = std::sqrt(left * right / (left + right) / variance_.back());
    level_[size_t(middle)] =
        std::lerp(level_[size_t(from)], level_[size_t(to)], left / (left + right)) +
        code_.Swing * mood_ * freedom * code_.Noise.Bell(EUse::Path, quint64(dayNumber_), quint64(middle));
    WalkBetween(from, middle);
    WalkBetween(middle, to);
}

/// Adds small, quick waves, so that a user sees prices move within minutes.
void TPriceWalk::AddWaves() {
    const TInstrument& instrument = code_.Instrument;
    const double height = std::clamp(12.0 * instrument.PriceStep / instrument.BasePrice, 0.0012, 0.006);
    const double before = LevelBefore(dayNumber_);
    TWave slow(code_.Noise, EUse::Wave, 0, 45), middle(code_.Noise, EUse::Wave, 1, 17),
        quick(code_.Noise, EUse::Wave, 2, 6);
    for (int i = 0; i <= Minutes(); ++i) {
        const double minute = double(dayNumber_) * Minutes() + i;
        const double waves = slow.At(minute) + 0.7 * middle.At(minute) + 0.45 * quick.At(minute);
        // Stays away from the daily price limits at ten percent.
        level_[size_t(i)] = std::clamp(level_[size_t(i)] + height * waves, before - 0.07, before + 0.07);
    }
}

}  // namespace standin
