#include "intraday/minutes/PaneLines.h"

namespace intraday {

using controls::ESeriesKind;
using controls::HasValue;
using controls::NoValue;

namespace {

/// Mean of the last `length` prices; no value until there are as many. The newest price in its place would be
/// above the short average of a rising price, and the colour between the two would stand for a falling one.
double MovingAverage(std::span<const TDailyCARecord> records, int at, int length) {
    if (at + 1 < length) return NoValue;
    double sum = 0;
    for (int i = at - length + 1; i <= at; ++i) {
        if (!HasValue(records[size_t(i)].Last)) return NoValue;
        sum += records[size_t(i)].Last;
    }
    return sum / length;
}

/// Scales the open interest to the range of the volume, as both are on one axis.
void FillOpenInterest(TDailySeries& series, std::span<const TDailyCARecord> records) {
    series.Clear();
    quint32 maxVolume = 0, min = ~0u, max = 0;
    for (const TDailyCARecord& record : records) {
        if (!HasValue(record.Last)) continue;
        maxVolume = std::max(maxVolume, record.Volume);
        min = std::min(min, record.OpenInterest);
        max = std::max(max, record.OpenInterest);
    }
    const double span = max > min ? max - min : 0;
    const double scale = maxVolume < span ? span / std::max(maxVolume, 1u) : 1;
    for (const TDailyCARecord& record : records)
        series.AddValue(HasValue(record.Last) ? (record.OpenInterest - min) / scale : NoValue);
}

}  // namespace

void TPaneLines::Update(const TSeriesList& list, std::span<const TDailyCARecord> records, int from) {
    std::vector<TDailySeries*> lines;
    bool hasMacd = false, hasRsi = false, hasSmooth = false;
    for (const auto& series : list) {
        auto* line = dynamic_cast<TDailySeries*>(series.get());
        if (!line) continue;
        if (line->Line == ELine::OpenInterest && line->Kind != ESeriesKind::RightAxis) {
            FillOpenInterest(*line, records);
            continue;
        }
        lines.push_back(line);
        from = std::min(from, line->GetCount());
        hasMacd = hasMacd || (line->Line >= ELine::Diff && line->Line <= ELine::Macd);
        hasRsi = hasRsi || (line->Line >= ELine::Rsi1 && line->Line <= ELine::Rsi3);
        hasSmooth = hasSmooth || line->Line == ELine::SmoothAverage;
    }
    const int count = int(records.size());
    if (from < settledCount_ || count <= settledCount_) {
        settled_ = {};
        settledCount_ = 0;
    }
    for (TDailySeries* line : lines)
        line->Values.Truncate(settledCount_);

    TSums sums = settled_;
    for (int i = settledCount_; i < count; ++i) {
        if (i == count - 1) {
            settled_ = sums;
            settledCount_ = i;
        }
        const TDailyCARecord& record = records[size_t(i)];
        const bool known = HasValue(record.Last);
        const TMacd::TValues macd = hasMacd ? sums.Macd.Take(record.Last) : TMacd::TValues();
        const TRsi::TValues rsi = hasRsi ? sums.Rsi.Take(record.Last) : TRsi::TValues();
        const double smooth = hasSmooth && known ? sums.Smooth.Take(record.Last, record.Volume) : NoValue;
        for (TDailySeries* line : lines) {
            const auto value = [&]() -> double {
                switch (line->Line) {
                    case ELine::Last:
                        return record.Last;
                    case ELine::Average:
                        return record.Average;
                    case ELine::Bid:
                        return record.Bid;
                    case ELine::Ask:
                        return record.Ask;
                    case ELine::Volume:
                        return record.Volume;
                    case ELine::OpenInterest:
                        return record.OpenInterest;
                    case ELine::Tendency:
                        return record.Tendency;
                    case ELine::Diff:
                        return macd.Diff;
                    case ELine::Dea:
                        return macd.Dea;
                    case ELine::Macd:
                        return macd.Macd;
                    case ELine::Rsi1:
                        return rsi[0];
                    case ELine::Rsi2:
                        return rsi[1];
                    case ELine::Rsi3:
                        return rsi[2];
                    case ELine::ShortAverage:
                        return MovingAverage(records, i, 10);
                    case ELine::LongAverage:
                        return MovingAverage(records, i, 30);
                    case ELine::SmoothAverage:
                        return smooth;
                    case ELine::Equity:
                        break;
                }
                return NoValue;
            };
            line->AddValue(known ? value() : NoValue);
        }
    }
}

}  // namespace intraday
