#include "standin/ZigzagCourse.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <vector>

namespace standin {

namespace {

constexpr int TradesPerMinute = 6;
constexpr int SecondsPerTrade = 60 / TradesPerMinute;

/// Goes from n down to 0 and up again as x grows.
constexpr int Triangle(int x, int n) {
    return std::abs(x % (2 * n) - n);
}

/// One hour of trades. Prices and volumes repeat every hour, and there are only 5 x 9 different patterns for
/// all days and codes. So the sums over any part of a day can be taken from a small table.
constexpr int PatternTrades = 60 * TradesPerMinute;

class TPattern {
public:
    struct TSums {
        quint32 Volume = 0, AtAsk = 0, AtBid = 0;
        quint32 Weighted = 0;  // steps times volume
        int High = 0, Low = 0;
    };

    static const TPattern& Of(int day, int code) {
        static const std::vector<TPattern> all = [] {
            std::vector<TPattern> patterns;
            for (int i = 0; i < 45; ++i)
                patterns.push_back(TPattern(i / 9, i % 9));
            return patterns;
        }();
        return all[(7 * day + code) % 5 * 9 + (day + code) % 9];
    }

    int Steps(int trade) const { return steps_[trade % PatternTrades]; }
    quint32 Volume(int trade) const { return volumes_[trade % PatternTrades]; }
    /// The sums of the first `count` trades, at most those of one hour.
    const TSums& Sum(int count) const { return sums_[count]; }

private:
    TPattern(int pricePhase, int volumePhase) {
        sums_[0] = {0, 0, 0, 0, INT_MIN, INT_MAX};
        for (int i = 0; i < PatternTrades; ++i) {
            const int minute = i / TradesPerMinute, j = i % TradesPerMinute;
            steps_[i] = Triangle(minute, 30) + (pricePhase + 5 * minute + 3 * j) % 5;
            volumes_[i] = 1 + (volumePhase + 3 * minute + 5 * j) % 9;
            TSums sum = sums_[i];
            sum.Volume += volumes_[i];
            if (j % 3 == 0) sum.AtAsk += volumes_[i];
            if (j % 3 == 1) sum.AtBid += volumes_[i];
            sum.Weighted += steps_[i] * volumes_[i];
            sum.High = std::max(sum.High, steps_[i]);
            sum.Low = std::min(sum.Low, steps_[i]);
            sums_[i + 1] = sum;
        }
    }

    std::array<int, PatternTrades> steps_;
    std::array<quint32, PatternTrades> volumes_;
    std::array<TSums, PatternTrades + 1> sums_;
};

class TZigzagDay : public IDayTrades {
public:
    TZigzagDay(const TInstrument& instrument, const TDayClock& clock)
        : clock_(clock),
          dayNumber_(int(foundation::Sec1900ToDayNumber(clock.Day))),
          pattern_(TPattern::Of(dayNumber_, instrument.Record.LocalIndex)),
          step_(instrument.PriceStep),
          dayPrice_(instrument.BasePrice + instrument.PriceStep * 4 * Triangle(dayNumber_, 15)),
          openInterest_(instrument.OpenInterest),
          hasInterest_(instrument.Server != datacenter::EServerKind::Stock) {}

    int CountUntil(int minute, int second) const override {
        return minute * TradesPerMinute + (second < 0 ? 0 : second / SecondsPerTrade + 1);
    }

    TTrade Trade(int index) const override {
        const int minute = index / TradesPerMinute, j = index % TradesPerMinute;
        TTrade trade;
        trade.Time = clock_.TimeOf(minute) + j * SecondsPerTrade;
        trade.Price = dayPrice_ + step_ * pattern_.Steps(index);
        trade.Volume = pattern_.Volume(index);
        if (hasInterest_)
            trade.OpenInterest = openInterest_ + 20 * Triangle(dayNumber_, 15) + Triangle(minute, 30);
        trade.Bid = j % 3 == 1 ? trade.Price : trade.Price - step_;
        trade.Ask = j % 3 == 0 ? trade.Price : trade.Price + step_;
        return trade;
    }

    TTradeSums Sum(int count) const override {
        const TPattern::TSums &hour = pattern_.Sum(PatternTrades),
                              &rest = pattern_.Sum(count % PatternTrades);
        const quint32 hours = count / PatternTrades;
        TTradeSums sums{hours * hour.Volume + rest.Volume, hours * hour.AtAsk + rest.AtAsk,
                        hours * hour.AtBid + rest.AtBid};
        sums.Turnover =
            qint64(dayPrice_) * sums.Volume + qint64(step_) * (hours * hour.Weighted + rest.Weighted);
        return sums;
    }

    TPriceRange Range(int from, int to) const override {
        // After an hour of trades the pattern repeats, so more of them don't change the range. From the start
        // of the day, it is in the table.
        const int span = std::min(to - from, PatternTrades);
        int high = pattern_.Sum(span).High, low = pattern_.Sum(span).Low;
        if (from > 0) {
            high = low = pattern_.Steps(from);
            for (int i = from + 1; i < from + span; ++i) {
                high = std::max(high, pattern_.Steps(i));
                low = std::min(low, pattern_.Steps(i));
            }
        }
        return {dayPrice_ + step_ * high, dayPrice_ + step_ * low};
    }

    quint32 Waiting(int, bool, int level) const override { return 10 * (level + 1); }

private:
    const TDayClock clock_;
    const int dayNumber_;
    const TPattern& pattern_;
    const qint32 step_, dayPrice_;
    const quint32 openInterest_;
    const bool hasInterest_;
};

}  // namespace

std::shared_ptr<const IDayTrades> TZigzagCourse::Day(const TDayClock& clock) const {
    return std::make_shared<TZigzagDay>(instrument_, clock);
}

int TZigzagCourse::DaysKept(datacenter::EPeriodKind kind) const {
    return kind == datacenter::EPeriodKind::Day              ? 750
           : kind == datacenter::EPeriodKind::FiveMinuteBars ? 120
                                                             : 20;
}

int TZigzagCourse::Pace() const {
    return SecondsPerTrade;
}

}  // namespace standin
