#pragma once

#include "datacenter/Records.h"

#include <span>
#include <vector>

namespace intraday {

/// One minute as lines and value window read it. Prices are scaled; a minute that isn't known has
/// `controls::NoValue` for all of them.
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
    /// Takes over the minutes from `from` on; the earlier ones are known. Volumes start anew with each day.
    void LoadMinuteStream(std::span<const datacenter::TMinuteRecord> minutes, std::span<const int> dayStarts,
                          int from = 0);
    /// The same with a slot for each trade. `before` is what the first one is measured from. Prices that
    /// can't be true are left out.
    void LoadTicks(std::span<const datacenter::TTickRecord> ticks, const datacenter::TTickRecord& before,
                   int from = 0);
    /// Puts the minutes of a compared code on those of the main code: each takes the newest one that is not
    /// later. `zoneShift` leads from its clock to the main code's. The answer is the first record that
    /// changed.
    int AlignCompareCode(const TDailyCA& main, const TDailyCA& compared, int zoneShift);

    std::span<const TDailyCARecord> Records() const { return records_; }
    int GetRecordCount() const { return int(records_.size()); }
    /// The newest one beyond the end; zeros when there is none.
    TDailyCARecord GetRecord(int index) const;
    /// -1 when no minute begins then.
    int FindMinuteIndex(quint32 time) const;

private:
    std::vector<TDailyCARecord> records_;
};

}  // namespace intraday
