#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>
#include <vector>

namespace controls {

/// Marks a bar without a value, in every series.
inline constexpr double NoValue = 2147483647.0;

/// False for `NoValue`, and for infinities and NaN, which formulas return where they can't calculate.
inline bool HasValue(double value) {
    return value != NoValue && std::abs(value) <= std::numeric_limits<double>::max();
}

/// The values of a chart series, from the oldest bar at position 0 to the newest.
class TValuesList {
public:
    void Add(double value) { values_.push_back(value); }
    /// Both throw std::out_of_range if there is no such position.
    double GetValue(int position) const { return values_.at(size_t(position)); }
    void SetValue(int position, double value) { values_.at(size_t(position)) = value; }
    int GetCount() const { return int(values_.size()); }
    void Clear() { values_.clear(); }
    /// Keeps only the first `count` values.
    void Truncate(int count) { values_.resize(std::min(values_.size(), size_t(std::max(count, 0)))); }

    /// Valid until the list changes.
    std::span<const double> Values() const { return values_; }

private:
    std::vector<double> values_;
};

}  // namespace controls
