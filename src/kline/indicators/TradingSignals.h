#pragma once

#include "datacenter/Records.h"

#include <optional>
#include <span>
#include <vector>

namespace kline {

/// The trading-system indicator: three moving averages, and a position that is opened and closed by them. All
/// lists begin with the oldest bar. Prices are scaled.
struct TSignalBlock {
    enum ESignal : quint8 { Flat = 0, Long = 1, LongExit = 3, NoChange = 10, Short = 11, ShortExit = 13 };

    static constexpr int FewestBars = 25;
    static constexpr qint32 NoLine = -999999;
    /// An average applies to the bar that is this many bars after the newest one in it.
    static constexpr int FastShift = 3, MiddleShift = 5, SlowShift = 8;

    std::vector<double> Avg5, Avg8, Avg13;
    std::vector<quint8> Relation;  // to the middle average: 0 across it, 1 above, 2 below
    std::vector<quint8> Signal;    // ESignal

    // These lists have one more entry, for the next bar.
    std::vector<qint32> StopLine;  // stop price of the open position, which follows the averages
    std::vector<qint32> MidLine;   // middle average at the previous bar
    std::vector<quint8> ColorCode;
    std::vector<qint64> Profit;  // of the closed trades
    std::vector<quint16> TradeCount;

    /// With fewer bars than `FewestBars` everything is empty.
    void Compute(std::span<const datacenter::TKLineBar> bars);
    /// Like `Compute`, if only the newest of the computed bars has changed since then, or bars were added.
    void Update(std::span<const datacenter::TKLineBar> bars);

private:
    /// The open position, and the trades closed so far.
    struct TPosition {
        quint8 State = Flat;
        std::optional<qint32> Entry = {};  // the price, also of a spread below zero
        qint64 Profit = 0;
        quint16 Trades = 0;
    };

    /// The state of the position after this bar.
    quint8 Decide(size_t i, const datacenter::TKLineBar& bar, TPosition& position) const;
    void Describe(size_t i, const TPosition& position);

    TPosition beforeNewest_;
};

}  // namespace kline
