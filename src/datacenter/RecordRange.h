#pragma once

#include "datacenter/Records.h"

/// Which records of a list a request for history means.
namespace datacenter {

struct TRecordRange {
    int First = 0, End = 0;
    qint32 Position = 0;  // of the first record; behind the last one when both ends were named

    template <typename TRecord>
    std::span<const TRecord> Of(const std::vector<TRecord>& records) const {
        return std::span(records).subspan(size_t(First), size_t(End - First));
    }
};

/// Of a day's ticks or minutes.
TRecordRange RangeOfDay(int size, const THisRequest& request, qint32 start);
TRecordRange RangeOfBars(int size, const THisRequest& request);

}  // namespace datacenter
