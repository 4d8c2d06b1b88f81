#include "kline/indicators/TradingSignals.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace kline {

using datacenter::TKLineBar;

namespace {

constexpr int FirstDecision = 23;
constexpr double Unknown = std::numeric_limits<double>::quiet_NaN();

/// The averages of the last `n` closes, or of as many as there are. Those before `from` are kept.
void ExtendAverage(std::vector<double>& averages, std::span<const TKLineBar> bars, size_t n, size_t from) {
    averages.resize(bars.size());
    qint64 sum = 0;
    for (size_t i = from - std::min(from, n); i < bars.size(); ++i) {
        sum += bars[i].Close;
        if (i < from) continue;
        if (i >= n) sum -= bars[i - n].Close;
        averages[i] = double(sum) / double(std::min(i + 1, n));
    }
}

double Shifted(const std::vector<double>& average, size_t bar, size_t shift) {
    return bar >= shift ? average[bar - shift] : Unknown;
}

quint8 ColorOf(quint8 state) {
    switch (state) {
        case TSignalBlock::Long:
            return 5;
        case TSignalBlock::Short:
            return 15;
        default:
            return 0;
    }
}

}  // namespace

void TSignalBlock::Compute(std::span<const TKLineBar> bars) {
    *this = {};
    Update(bars);
}

void TSignalBlock::Update(std::span<const TKLineBar> bars) {
    const size_t count = bars.size();
    if (count < size_t(FewestBars)) return;
    const size_t from = Signal.empty() ? 0 : Signal.size() - 1;

    ExtendAverage(Avg5, bars, 5, from);
    ExtendAverage(Avg8, bars, 8, from);
    ExtendAverage(Avg13, bars, 13, from);
    Relation.resize(count);
    Signal.resize(count);
    StopLine.resize(count + 1, NoLine);
    MidLine.resize(count + 1, NoLine);
    ColorCode.resize(count + 1);
    Profit.resize(count + 1);
    TradeCount.resize(count + 1);

    TPosition position = beforeNewest_;
    for (size_t i = from; i < count; ++i) {
        const TKLineBar& bar = bars[i];
        const double middle = Shifted(Avg8, i, MiddleShift);
        // A bar that only touches the average counts as one across it.
        Relation[i] = bar.High < middle ? 2 : bar.Low > middle ? 1 : 0;
        if (i < FirstDecision) continue;
        if (i + 1 == count) beforeNewest_ = position;
        const quint8 state = Decide(i, bar, position);
        Signal[i] = state == position.State ? quint8(NoChange) : state;
        // The position has been closed.
        if (state != position.State && position.Entry && (state == LongExit || state == ShortExit)) {
            position.Profit +=
                state == LongExit ? qint64(bar.High) - *position.Entry : qint64(*position.Entry) - bar.Low;
            ++position.Trades;
            position.Entry.reset();
        }
        position.State = state;
        Describe(i, position);
    }
    Describe(count, position);
}

quint8 TSignalBlock::Decide(size_t i, const TKLineBar& bar, TPosition& position) const {
    const double fast = Shifted(Avg5, i, FastShift);
    const double slow = Shifted(Avg13, i, SlowShift);
    const auto enter = [&position](quint8 state, qint32 price) {
        position.Entry = price;
        return state;
    };
    switch (Relation[i]) {
        case 1:  // above the middle average
            switch (position.State) {
                case Long:
                    return bar.Low < fast ? LongExit : Long;
                case LongExit:
                    return bar.Low > fast ? enter(Long, bar.Low) : quint8(LongExit);
                case Short:
                    return bar.Low > fast && bar.Low > slow ? Long : ShortExit;
                default:
                    return enter(Long, bar.Low);
            }
        case 2:  // below it
            switch (position.State) {
                case Long:
                    return bar.High < fast && bar.High < slow ? Short : LongExit;
                case Short:
                    return bar.High > fast ? ShortExit : Short;
                case ShortExit:
                    return bar.High < fast ? enter(Short, bar.High) : quint8(ShortExit);
                default:
                    return enter(Short, bar.High);
            }
        default:
            return position.State == Long ? LongExit : position.State == Short ? ShortExit : Flat;
    }
}

void TSignalBlock::Describe(size_t i, const TPosition& position) {
    Profit[i] = position.Profit;
    TradeCount[i] = position.Trades;
    ColorCode[i] = ColorOf(position.State);
    StopLine[i] = MidLine[i] = NoLine;
    if (position.State != Long && position.State != Short) return;
    MidLine[i] = qint32(std::nearbyint(Shifted(Avg8, i - 1, MiddleShift)));
    const auto fast = qint32(std::nearbyint(Shifted(Avg5, i - 1, FastShift)));
    StopLine[i] = position.State == Long ? std::max(fast, MidLine[i]) : std::min(fast, MidLine[i]);
}

}  // namespace kline
