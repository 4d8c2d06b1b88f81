#include "intraday/minutes/RunningLines.h"

namespace intraday {

using controls::HasValue;
using controls::NoValue;

double TSma::Take(double value) {
    if (!HasValue(value)) return NoValue;
    average_ = HasValue(average_) ? (weight_ * value + (length_ - weight_) * average_) / length_ : value;
    return average_;
}

TMacd::TValues TMacd::Take(double close) {
    const double fast = fast_.Take(close), slow = slow_.Take(close);
    if (!HasValue(fast)) return {NoValue, NoValue, NoValue};
    const double diff = fast - slow, dea = signal_.Take(diff);
    return {diff, dea, (diff - dea) * 2};
}

TRsi::TValues TRsi::Take(double close) {
    const bool moved = HasValue(previous_) && HasValue(close);
    const double up = moved ? std::max(0.0, close - previous_) : 0;
    const double all = moved ? std::abs(close - previous_) : 0;
    previous_ = close;
    TValues values;
    for (size_t i = 0; i < moves_.size(); ++i) {
        const double upper = moves_[i].Up.Take(up), total = moves_[i].All.Take(all);
        values[i] = total == 0 ? 0 : upper / total * 100;
    }
    return values;
}

double TSmoothAverage::Take(double price, double volume) {
    average_ = volume + volume_ > 0 ? (volume * price + volume_ * average_) / (volume + volume_) : price;
    volume_ += volume;
    return average_;
}

}  // namespace intraday
