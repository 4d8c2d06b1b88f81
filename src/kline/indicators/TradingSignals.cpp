#include "kline/indicators/TradingSignals.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace kline {

using datacenter::TKLineBar;

namespace {

constexpr int FirstDecision = 23;
constexpr double Unknown = std::numeric_limits<double>::quiet_NaN();

/// Of the closes of the last n bars; of as many as there are at the beginning.
std::vector<double> MovingAverage(std::span<const TKLineBar> bars, size_t n) {
    std::vector<double> averages(bars.size());
    qint64 sum = 0;
    for (size_t i = 0; i < bars.size(); ++i) {
        sum += bars[i].Close;
        if (i >= n) sum -= bars[i - n].Close;
        averages[i] = double(sum) / double(std::min(i + 1, n));
    }
    return averages;
}

double Shifted(const std::vector<double>& average, size_t bar, size_t shift) {
    return bar >= shift ? average[bar - shift] : Unknown;
}

/// The position and its entry while the bars go by.
class TPosition {
public:
    explicit TPosition(const TSignalBlock& block) : block_(block) {}

    /// The state at the bar; `state_` still is that of the bar before.
    quint8 Decide(size_t i, const TKLineBar& bar) {
        using enum TSignalBlock::ESignal;
        const double fast = Shifted(block_.Avg5, i, TSignalBlock::FastShift);
        const double slow = Shifted(block_.Avg13, i, TSignalBlock::SlowShift);
        switch (block_.Relation[i]) {
            case 1:  // above the middle average
                switch (State) {
                    case Long:
                        return bar.Low < fast ? LongExit : Long;
                    case LongExit:
                        return bar.Low > fast ? Enter(Long, bar.Low) : quint8(LongExit);
                    case Short:
                        return bar.Low > fast && bar.Low > slow ? Long : ShortExit;
                    default:
                        return Enter(Long, bar.Low);
                }
            case 2:  // below it
                switch (State) {
                    case Long:
                        return bar.High < fast && bar.High < slow ? Short : LongExit;
                    case Short:
                        return bar.High > fast ? ShortExit : Short;
                    case ShortExit:
                        return bar.High < fast ? Enter(Short, bar.High) : quint8(ShortExit);
                    default:
                        return Enter(Short, bar.High);
                }
            default:
                return State == Long ? LongExit : State == Short ? ShortExit : Flat;
        }
    }

    /// Books the trade that the new state closes.
    void Change(quint8 state, const TKLineBar& bar) {
        using enum TSignalBlock::ESignal;
        if (entry_ > 0 && (state == LongExit || state == ShortExit)) {
            Profit += state == LongExit ? qint64(bar.High) - entry_ : qint64(entry_) - bar.Low;
            ++Trades;
            entry_ = 0;
        }
        State = state;
    }

    quint8 State = TSignalBlock::Flat;
    qint64 Profit = 0;
    quint16 Trades = 0;

private:
    quint8 Enter(quint8 state, qint32 price) {
        entry_ = price;
        return state;
    }

    const TSignalBlock& block_;
    qint32 entry_ = 0;
};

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
    const size_t count = bars.size();
    if (count < size_t(FewestBars)) return;

    Avg5 = MovingAverage(bars, 5);
    Avg8 = MovingAverage(bars, 8);
    Avg13 = MovingAverage(bars, 13);
    Relation.resize(count);
    Signal.resize(count);
    StopLine.resize(count + 1, NoLine);
    MidLine.resize(count + 1, NoLine);
    ColorCode.resize(count + 1);
    Profit.resize(count + 1);
    TradeCount.resize(count + 1);

    TPosition position(*this);
    const auto describe = [&](size_t i) {
        Profit[i] = position.Profit;
        TradeCount[i] = position.Trades;
        ColorCode[i] = ColorOf(position.State);
        if (position.State != Long && position.State != Short) return;
        MidLine[i] = qint32(std::nearbyint(Shifted(Avg8, i - 1, MiddleShift)));
        const auto fast = qint32(std::nearbyint(Shifted(Avg5, i - 1, FastShift)));
        StopLine[i] = position.State == Long ? std::max(fast, MidLine[i]) : std::min(fast, MidLine[i]);
    };
    for (size_t i = 0; i < count; ++i) {
        const TKLineBar& bar = bars[i];
        const double middle = Shifted(Avg8, i, MiddleShift);
        // A bar that only touches the average stays 0, like one across it.
        if (bar.Low > middle) Relation[i] = 1;
        if (bar.High < middle) Relation[i] = 2;
        if (i < FirstDecision) continue;
        const quint8 state = position.Decide(i, bar);
        Signal[i] = state == position.State ? quint8(NoChange) : state;
        if (state != position.State) position.Change(state, bar);
        describe(i);
    }
    describe(count);
}

}  // namespace kline
