#include "datacenter/RecordRange.h"

#include <algorithm>

namespace datacenter {

namespace {

constexpr int DayMode = 0;
constexpr qint32 Newest = -1;

/// The last `count` records before `end`; all of them if `count` is negative.
TRecordRange LastOf(int end, qint32 count) {
    const int first = count < 0 ? 0 : end - std::min(end, count);
    return {first, end, first};
}

TRecordRange UpTo(int size, qint32 first, qint32 end) {
    end = std::clamp(end, 0, size);
    return {std::min(std::max(first, 0), end), end, end};
}

}  // namespace

TRecordRange RangeOfDay(int size, const THisRequest& request, qint32 start) {
    if (request.Mode == DayMode) return {0, size, 0};
    return start == Newest ? LastOf(size, request.Count) : UpTo(size, start, request.Count);
}

TRecordRange RangeOfBars(int size, const THisRequest& request) {
    if (request.From == Newest) return LastOf(size, request.Count);
    const qint32 from = std::max(request.From, 0);
    if (request.Count <= 0) return {};
    return request.Count > from ? UpTo(size, from, request.Count)
                                : LastOf(std::min(from, size), request.Count);
}

}  // namespace datacenter
