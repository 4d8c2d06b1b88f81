#pragma once

#include <QtGlobal>

#include <algorithm>

namespace datacenter {

/// What a damaged feed sends as a price is cut so far that two of them can be added and subtracted.
constexpr qint32 LimitPrice(qint32 price) {
    constexpr qint32 most = 1'000'000'000;
    return std::clamp(price, -most, most);
}

}  // namespace datacenter
