#include "standin/lifelike/LifelikeDay.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace standin {

namespace {

/// Sizes of trades and changes of the open interest for each value of a random byte. They are tables because
/// millions of trades need them.
struct TTradeTables {
    std::array<float, 256> Size{};   // factor around 1: many small orders, and now and then a big one
    std::array<float, 256> Share{};  // part of the volume that changes the open interest

    constexpr TTradeTables() {
        for (int i = 0; i < 256; ++i) {
            Size[size_t(i)] = float(i) / float(264 - i) / 2.6f;
            Share[size_t(i)] = i < 50 ? 0 : i < 115 ? 1 : float(i - 115) / 141;
        }
    }
};

constexpr TTradeTables Tables;

void Widen(TPriceRange& range, qint32 price) {
    range.High = std::max(range.High, price);
    range.Low = std::min(range.Low, price);
}

}  // namespace

TLifelikeDay::TLifelikeDay(const TLifelikeCode& code, const TDayClock& clock, int dayNumber)
    : code_(code),
      clock_(clock),
      dayNumber_(dayNumber),
      hasInterest_(code.Instrument.Server != datacenter::EServerKind::Stock) {
    MakeTrades(TPriceWalk(code, clock, dayNumber));
}

int TLifelikeDay::CountUntil(int minute, int second) const {
    const int first = firstOf_[size_t(minute)];
    if (second < 0) return first;
    const TSec1900 time = clock_.TimeOf(minute) + TSec1900(second);
    const auto isLater = [time](const TStored& trade) { return trade.Time > time; };
    const auto end = trades_.begin() + firstOf_[size_t(minute) + 1];
    return int(std::find_if(trades_.begin() + first, end, isLater) - trades_.begin());
}

TTradeSums TLifelikeDay::Sum(int count) const {
    return count == 0 ? TTradeSums() : trades_[size_t(count) - 1].Sums;
}

TPriceRange TLifelikeDay::Range(int from, int to) const {
    if (from == 0) return trades_[size_t(to) - 1].Range;
    const qint32 first = trades_[size_t(from)].Price;
    TPriceRange range{first, first};
    for (int i = from + 1; i < to; ++i)
        Widen(range, trades_[size_t(i)].Price);
    return range;
}

double TLifelikeDay::InterestBefore(int dayNumber) const {
    if (!hasInterest_) return 0;
    return std::round(code_.Pieces * code_.DayTrades *
                      (2 + 0.8 * TWave(code_.Noise, EUse::Interest, 0, 60).At(dayNumber) +
                       0.2 * TWave(code_.Noise, EUse::Interest, 1, 14).At(dayNumber)));
}

void TLifelikeDay::MakeTrades(const TPriceWalk& walk) {
    const int minutes = walk.Minutes();
    firstOf_.push_back(0);
    if (minutes == 0) return;
    trades_.reserve(size_t(minutes) * 6);
    const double unit = double(code_.Instrument.BasePrice) / code_.Instrument.PriceStep;
    const double usualMove = code_.Swing / std::sqrt(minutes);
    const double dayMove = std::abs(walk.Level(minutes) - walk.Level(0)) / code_.Swing;
    const double dayPieces = code_.Pieces * std::min(2.0, walk.Mood() * (0.6 + 0.4 * dayMove));
    const double interestBefore = InterestBefore(dayNumber_), interestAfter = InterestBefore(dayNumber_ + 1);
    TWave detours(code_.Noise, EUse::Interest, quint64(dayNumber_) + 2, minutes / 9.0);
    interest_ = int(interestBefore);

    TMinute plan;
    plan.End = std::exp(walk.Level(0)) * unit;
    for (int minute = 0; minute < minutes; ++minute) {
        const bool isAfterBreak = minute > 0 && clock_.TimeOf(minute) > clock_.TimeOf(minute - 1) + 60;
        const double move = std::abs(walk.Level(minute + 1) - walk.Level(minute)) / usualMove;
        const double end = std::exp(walk.Level(minute + 1)) * unit;
        plan.Number = minute;
        plan.Start = isAfterBreak ? end : plan.End;
        plan.End = end;
        plan.Activity = walk.Bustle(minute) * (0.5 + 0.4 * std::min(move, 4.0));
        plan.Pieces = dayPieces * (0.4 + 0.6 * std::min(plan.Activity, 3.0));
        const double part = double(minute + 1) / minutes;
        const double detour = 0.08 * interestBefore * part * (1 - part) * detours.At(minute);
        const bool nearsEnd = minutes - minute <= 15;
        plan.Interest =
            int(nearsEnd ? interestAfter : std::lerp(interestBefore, interestAfter, part) + detour);
        plan.IsLast = minute == minutes - 1;
        MakeMinute(plan);
        firstOf_.push_back(int(trades_.size()));
    }
    trades_.front().Time = clock_.TimeOf(0);
}

void TLifelikeDay::MakeMinute(const TMinute& plan) {
    const int count = std::clamp(int(1.5 + 4.5 * plan.Activity), 2, 20);
    const double seconds = 60.0 / count, rise = (plan.End - plan.Start) / count;
    const int buyers = int(128 + 100 * std::clamp((plan.End - plan.Start) / 3, -1.0, 1.0));
    const int wide = int(64 - 38 * std::min(plan.Activity, 1.0));  // quiet hours have wider spreads
    const TSec1900 time = clock_.TimeOf(plan.Number);
    const qint32 step = code_.Instrument.PriceStep;
    const quint64 minuteBits = code_.Noise.OwnBits(EUse::Order, quint64(dayNumber_), quint64(plan.Number));
    for (int i = 0; i < count; ++i) {
        const quint64 bits = MixBits(minuteBits + quint64(i));
        const int width = Byte(bits, 0);
        const int spread = 1 + int(width < wide) + int(width < 8);
        const bool isBetween = (spread > 1) & (Byte(bits, 1) < 100), isBuyer = Byte(bits, 2) < buyers;
        const int bid = int(plan.Start + rise * (i + 0.5) + Byte(bits, 3) * (0.8 / 256) - 0.4);

        TTrade trade;
        trade.Time = time + TSec1900((i + Byte(bits, 4) * (1.0 / 256)) * seconds);
        trade.Bid = bid * step;
        trade.Ask = (bid + spread) * step;
        trade.Price = (bid + (isBetween ? spread / 2 : isBuyer ? spread : 0)) * step;
        trade.Volume = 1 + quint32(plan.Pieces * Tables.Size[size_t(Byte(bits, 5))]);
        if (hasInterest_) TakeInterest(trade, plan, bits, plan.IsLast && i == count - 1);
        Add(trade, !isBetween & isBuyer, !isBetween & !isBuyer);
    }
}

void TLifelikeDay::TakeInterest(TTrade& trade, const TMinute& plan, quint64 bits, bool isLast) {
    const int missing = plan.Interest - interest_;
    if (isLast) {  // reaches the planned open interest, with which the next day begins
        trade.Volume = std::max(trade.Volume, quint32(std::abs(missing)));
        interest_ = plan.Interest;
    } else {
        const int change = int(float(trade.Volume) * Tables.Share[size_t(Byte(bits, 6))] + 0.5f);
        const double pull = std::clamp(missing * 16 / code_.Pieces, -128.0, 128.0);
        interest_ += Byte(bits, 7) < 128 + int(pull) ? change : -change;
    }
    trade.OpenInterest = quint32(interest_);
}

void TLifelikeDay::Add(const TTrade& trade, bool atAsk, bool atBid) {
    if (trades_.empty()) range_ = {trade.Price, trade.Price};
    Widen(range_, trade.Price);
    sums_.Volume += trade.Volume;
    sums_.AtAsk += atAsk ? trade.Volume : 0;
    sums_.AtBid += atBid ? trade.Volume : 0;
    sums_.Turnover += qint64(trade.Price) * trade.Volume;
    trades_.push_back({trade, sums_, range_});
}

quint32 TLifelikeDay::Waiting(int index, bool isAsk, int level) const {
    const TStored& trade = trades_[size_t(index)];
    const qint32 price =
        (isAsk ? trade.Ask : trade.Bid) / code_.Instrument.PriceStep + (isAsk ? level : -level);
    // The quantity at a price changes only every seven minutes. There is more at round prices. At the best
    // bid and ask it changes with every trade.
    const double size = Unit(code_.Noise.OwnBits(EUse::Queue, quint64(price), trade.Time / 420));
    double pieces = 3 * code_.Pieces * (0.3 + size / (1.2 - size));
    if (price % 10 == 0) pieces *= 2;
    if (level == 0) pieces *= 0.2 + 0.8 * Unit(code_.Noise.OwnBits(EUse::Queue, quint64(index), isAsk));
    return 1 + quint32(pieces);
}

}  // namespace standin
