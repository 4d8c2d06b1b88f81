#pragma once

#include "datacenter/Records.h"

#include <span>
#include <vector>

namespace kline {

/// What the trading-system indicator finds in a run of bars: three moving averages and a position that is
/// opened and closed by them. All lists count from the oldest bar. Prices are scaled ones.
struct TSignalBlock {
    enum ESignal : quint8 { Flat = 0, Long = 1, LongExit = 3, NoChange = 10, Short = 11, ShortExit = 13 };

    static constexpr int FewestBars = 25;
    static constexpr qint32 NoLine = -999999;
    /// The averages are looked at this many bars later than the newest bar in them.
    static constexpr int FastShift = 3, MiddleShift = 5, SlowShift = 8;

    std::vector<double> Avg5, Avg8, Avg13;
    std::vector<quint8> Relation;  // to the middle average: 0 across it, 1 above, 2 below
    std::vector<quint8> Signal;    // ESignal

    // One more entry each, for the bar to come.
    std::vector<qint32> StopLine;  // trailing line of the open position
    std::vector<qint32> MidLine;   // middle average of the bar before
    std::vector<quint8> ColorCode;
    std::vector<qint64> Profit;  // of the closed trades
    std::vector<quint16> TradeCount;

    /// With fewer bars than `FewestBars` everything is empty.
    void Compute(std::span<const datacenter::TKLineBar> bars);
    /// As `Compute`, when of the bars that were computed only the newest one has changed since.
    void Update(std::span<const datacenter::TKLineBar> bars);

private:
    /// What is held, and the trades closed so far.
    struct TPosition {
        quint8 State = Flat;
        qint32 Entry = 0;
        qint64 Profit = 0;
        quint16 Trades = 0;
    };

    /// The state that follows at the bar.
    quint8 Decide(size_t i, const datacenter::TKLineBar& bar, TPosition& position) const;
    void Describe(size_t i, const TPosition& position);

    TPosition beforeNewest_;
};

}  // namespace kline
