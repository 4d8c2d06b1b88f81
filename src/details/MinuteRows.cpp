#include "details/MinuteRows.h"

#include "datacenter/LiveRecords.h"

namespace details {

using datacenter::TMinuteRecord;

namespace {

qint32 PriceOf(const TMinuteRecord& record, int field) {
    switch (field) {
        case 14:
            return datacenter::BidOf(record, false).value_or(0);
        case 16:
            return datacenter::AskOf(record, false).value_or(0);
        case 13:
            return record.Last + record.AverageOffset;
        default:
            return record.Last;
    }
}

}  // namespace

void TMinuteRows::Append(const TMinuteRecord& before, const TMinuteRecord& minute) {
    if (minute.Volume >= before.Volume) rows_.push_back({minute, minute.Volume - before.Volume});
}

void TMinuteRows::Read() {
    rows_.clear();
    TMinuteRecord before = feed_.MinuteBefore();
    for (const TMinuteRecord& minute : feed_.Minutes()) {
        Append(before, minute);
        before = minute;
    }
}

void TMinuteRows::ReadNewest() {
    const std::span<const TMinuteRecord> minutes = feed_.Minutes();
    if (minutes.empty()) return;
    if (!rows_.empty() && rows_.back().Record.Time == minutes.back().Time) rows_.pop_back();
    Append(minutes.size() > 1 ? minutes[minutes.size() - 2] : feed_.MinuteBefore(), minutes.back());
}

pages::TDealText TMinuteRows::Cell(int row, int field) const {
    const TRow& minute = At(row);
    switch (field) {
        case 3:
            return {texts_.Time(minute.Record.Time), 3};
        case 36:
            return {texts_.Volume(minute.Volume)};
        case 11:
            return {texts_.Volume(minute.Record.OpenInterest)};
        default: {
            const qint32 price = PriceOf(minute.Record, field);
            return price ? texts_.Price(price) : pages::TDealText{QStringLiteral("0"), 2};
        }
    }
}

std::optional<double> TMinuteRows::Value(int row, int field) const {
    const TRow& minute = At(row);
    switch (field) {
        case 3:
            return minute.Record.Time;
        case 36:
            return minute.Volume;
        case 11:
            return minute.Record.OpenInterest;
        default:
            return PriceOf(minute.Record, field);
    }
}

int TMinuteRows::Group(int row) const {
    return static_cast<int>(At(row).Record.Time / 3600);
}

}  // namespace details
