#include "intraday/minutes/LineCalculator.h"

#include "controls/chart/ValuesList.h"
#include "datacenter/LiveRecords.h"

#include <algorithm>

namespace intraday {

using datacenter::TMinuteRecord;

namespace {

TDailyCARecord ToRecord(const TMinuteRecord& minute, quint32 volumeBefore, bool isSpread) {
    TDailyCARecord record;
    record.Time = minute.Time;
    record.DayVolume = minute.Volume;
    if (minute.Last == TMinuteRecord::NoPrice) {
        record.Last = record.Average = record.Bid = record.Ask = controls::NoValue;
        return record;
    }
    record.Volume = minute.Volume > volumeBefore ? minute.Volume - volumeBefore : 0;
    record.OpenInterest = minute.OpenInterest;
    record.Last = minute.Last;
    const double average = record.Last + minute.AverageOffset;
    record.Average = average > 0 || isSpread ? average : record.Last;
    record.Bid = datacenter::BidOf(minute, isSpread).value_or(controls::NoValue);
    record.Ask = datacenter::AskOf(minute, isSpread).value_or(controls::NoValue);
    record.Tendency = minute.SignedVolume;
    return record;
}

}  // namespace

void TDailyCA::LoadMinuteStream(std::span<const TMinuteRecord> minutes, std::span<const int> dayStarts,
                                int from) {
    from = std::clamp(from, 0, std::min(GetRecordCount(), int(minutes.size())));
    records_.resize(size_t(from));
    records_.reserve(minutes.size());
    for (int i = from; i < int(minutes.size()); ++i) {
        const bool startsDay = i == 0 || std::find(dayStarts.begin(), dayStarts.end(), i) != dayStarts.end();
        records_.push_back(ToRecord(minutes[size_t(i)], startsDay ? 0 : records_.back().DayVolume, IsSpread));
    }
}

void TDailyCA::LoadTicks(std::span<const datacenter::TTickRecord> ticks,
                         const datacenter::TTickRecord& before, int from) {
    const int count = int(ticks.size());
    from = std::clamp(from, 0, std::min(GetRecordCount(), count));
    records_.resize(size_t(from));
    for (int i = from; i < count; ++i) {
        const datacenter::TTickRecord& tick = ticks[size_t(i)];
        TMinuteRecord same;
        same.Time = tick.Time;
        same.Volume = tick.Volume;
        same.OpenInterest = quint32(tick.OpenInterest);
        same.Last = tick.Last;
        same.AverageOffset = tick.AverageOffset;
        same.BidOffset = tick.BidOffset;
        same.AskOffset = tick.AskOffset;
        const double reference = before.Last;
        const bool isTrue = IsSpread || (tick.Last > 0 && (reference <= 0 || tick.Last < 10 * reference));
        if (!isTrue) same.Last = TMinuteRecord::NoPrice;
        records_.push_back(ToRecord(same, i > 0 ? ticks[size_t(i) - 1].Volume : before.Volume, IsSpread));
    }
}

int TDailyCA::AlignCompareCode(const TDailyCA& main, const TDailyCA& compared, int zoneShift) {
    std::vector<TDailyCARecord> aligned;
    if (!compared.records_.empty()) aligned.reserve(main.records_.size());
    size_t at = 0;
    for (const TDailyCARecord& minute : main.records_) {
        if (compared.records_.empty()) break;
        const auto time = [&](size_t i) { return compared.records_[i].Time + quint32(zoneShift); };
        while (at + 1 < compared.records_.size() && time(at + 1) <= minute.Time)
            ++at;
        TMinuteRecord none;
        none.Last = TMinuteRecord::NoPrice;
        const bool hasPrice = time(at) <= minute.Time;
        aligned.push_back(hasPrice ? compared.records_[at] : ToRecord(none, 0, false));
        if (time(at) != minute.Time) aligned.back().Volume = 0, aligned.back().Tendency = 0;
        aligned.back().Time = minute.Time;
    }
    const auto changed = std::mismatch(records_.begin(), records_.end(), aligned.begin(), aligned.end());
    const auto first = int(changed.first - records_.begin());
    records_ = std::move(aligned);
    return first;
}

TDailyCARecord TDailyCA::GetRecord(int index) const {
    if (records_.empty()) return {};
    return records_[size_t(std::clamp(index, 0, GetRecordCount() - 1))];
}

int TDailyCA::FindMinuteIndex(quint32 time) const {
    const auto found = std::find_if(records_.begin(), records_.end(),
                                    [time](const TDailyCARecord& record) { return record.Time == time; });
    return found == records_.end() ? -1 : int(found - records_.begin());
}

}  // namespace intraday
