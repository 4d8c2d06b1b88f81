#pragma once

#include "datacenter/Records.h"

/// Finds the records of a list that a history request asks for.
namespace datacenter {

struct TRecordRange {
    int First = 0, End = 0;
    qint32 Position = 0;  // index of the first record; if the request named both ends, of the end

    template <typename TRecord>
    std::span<const TRecord> Of(const std::vector<TRecord>& records) const {
        return std::span(records).subspan(size_t(First), size_t(End - First));
    }
};

/// For the ticks or minutes of a day: all of them, or in mode 2 the last `Count`. If `start` isn't -1, those
/// from that position up to position `Count`.
TRecordRange RangeOfDay(int size, const THisRequest& request, qint32 start);
/// For bars: the last `Count`. If `From` isn't -1, those from position `From` up to position `Count`, or, if
/// that is no range, the last `Count` before `From`.
TRecordRange RangeOfBars(int size, const THisRequest& request);

}  // namespace datacenter
