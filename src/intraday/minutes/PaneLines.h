#pragma once

#include "intraday/minutes/DailySeries.h"
#include "intraday/minutes/LineCalculator.h"
#include "intraday/minutes/RunningLines.h"

namespace intraday {

/// Calculates the lines of one pane. Keeps the sums from before the newest minute, so that only this minute
/// is calculated again when it changes or the next one begins.
class TPaneLines {
public:
    using TSeriesList = std::vector<std::unique_ptr<controls::TSeries>>;

    /// Updates the lines after a change of the records from `from` on. Completes lines with fewer values.
    void Update(const TSeriesList& series, std::span<const TDailyCARecord> records, int from = 0);

private:
    struct TSums {
        TMacd Macd;
        TRsi Rsi;
        TSmoothAverage Smooth;
    };
    TSums settled_;
    int settledCount_ = 0;  // number of records in `settled_`
};

}  // namespace intraday
