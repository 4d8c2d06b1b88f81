#pragma once

#include "datacenter/Records.h"

#include <span>
#include <vector>

namespace intraday {

/// The data of one minute for lines and value window. Prices are scaled; in a minute without data, they are
/// `controls::NoValue`, as is a bid or ask that is missing at a price limit.
struct TDailyCARecord {
    quint32 Time = 0;       // market time
    quint32 Volume = 0;     // of the minute
    quint32 DayVolume = 0;  // cumulative
    quint32 OpenInterest = 0;
    double Last = 0, Average = 0, Bid = 0, Ask = 0;
    qint32 Tendency = 0;  // volume nearer the ask minus volume nearer the bid

    friend bool operator==(const TDailyCARecord&, const TDailyCARecord&) = default;
};

/// The shown minutes of one code.
class TDailyCA {
public:
    bool IsSpread = false;  // its prices may be 0 or less

    void Clear() { records_.clear(); }
    /// Takes the minutes from `from` on; earlier ones haven't changed. Each day's volume begins at 0.
    void LoadMinuteStream(std::span<const datacenter::TMinuteRecord> minutes, std::span<const int> dayStarts,
                          int from = 0);
    /// Like `LoadMinuteStream`, with a record for each trade. `before` is the last trade before them.
    /// Impossible prices are left out.
    void LoadTicks(std::span<const datacenter::TTickRecord> ticks, const datacenter::TTickRecord& before,
                   int from = 0);
    /// Takes one minute of the compared code for each minute of the main code: the newest one that isn't
    /// later. `zoneShift` converts its time to the main code's time zone. Returns the index of the first
    /// record that has changed.
    int AlignCompareCode(const TDailyCA& main, const TDailyCA& compared, int zoneShift);

    std::span<const TDailyCARecord> Records() const { return records_; }
    int GetRecordCount() const { return int(records_.size()); }
    /// Beyond the end, the newest record; zeros if there is none.
    TDailyCARecord GetRecord(int index) const;
    /// -1 if no minute begins at that time.
    int FindMinuteIndex(quint32 time) const;

private:
    std::vector<TDailyCARecord> records_;
};

}  // namespace intraday
