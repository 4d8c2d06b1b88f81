#pragma once

#include "intraday/minutes/DailySeries.h"
#include "intraday/minutes/LineCalculator.h"
#include "intraday/minutes/RunningLines.h"

namespace intraday {

/// Fills the lines of one pane. Keeps the sums before the newest minute, so that a change of it, or the next
/// one, costs that minute alone.
class TPaneLines {
public:
    using TSeriesList = std::vector<std::unique_ptr<controls::TSeries>>;

    /// The records from `from` on are new or changed; series that lag behind catch up as well.
    void Update(const TSeriesList& series, std::span<const TDailyCARecord> records, int from = 0);

private:
    struct TSums {
        TMacd Macd;
        TRsi Rsi;
        TSmoothAverage Smooth;
    };
    TSums settled_;
    int settledCount_ = 0;  // records in them
};

}  // namespace intraday
