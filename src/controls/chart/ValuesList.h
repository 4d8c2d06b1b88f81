#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>
#include <vector>

namespace controls {

/// Stands in every series where a bar has no value.
inline constexpr double NoValue = 2147483647.0;

/// False for the marker and for infinities and NaN, which formulas leave behind where they can't calculate.
inline bool HasValue(double value) {
    return value != NoValue && std::abs(value) <= std::numeric_limits<double>::max();
}

/// The values of a chart series in the order in which they came: position 0 is the oldest bar.
class TValuesList {
public:
    void Add(double value) { values_.push_back(value); }
    /// Both throw std::out_of_range for a position that the list doesn't hold.
    double GetValue(int position) const { return values_.at(size_t(position)); }
    void SetValue(int position, double value) { values_.at(size_t(position)) = value; }
    int GetCount() const { return int(values_.size()); }
    void Clear() { values_.clear(); }
    /// Drops the values behind the first `count`.
    void Truncate(int count) { values_.resize(std::min(values_.size(), size_t(std::max(count, 0)))); }

    /// Valid until the list changes.
    std::span<const double> Values() const { return values_; }

private:
    std::vector<double> values_;
};

}  // namespace controls
