#pragma once

#include <QtGlobal>

#include <algorithm>

namespace datacenter {

/// Limits invalid prices from a damaged feed, so that adding or subtracting two prices can't overflow.
constexpr qint32 LimitPrice(qint32 price) {
    constexpr qint32 most = 1'000'000'000;
    return std::clamp(price, -most, most);
}

}  // namespace datacenter
