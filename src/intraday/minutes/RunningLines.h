#pragma once

#include "controls/chart/ValuesList.h"

#include <array>

/// Indicators that are calculated value by value. To follow the newest price while it still changes, copy the
/// object before it takes that price.
namespace intraday {

/// A moving average in which each new value has the weight `weight` / `length`. It begins with the first
/// value. For a missing value it returns a missing one, and doesn't change.
class TSma {
public:
    constexpr TSma(int length, int weight) : length_(length), weight_(weight) {}
    double Take(double value);

private:
    int length_, weight_;
    double average_ = controls::NoValue;
};

class TMacd {
public:
    struct TValues {
        double Diff = 0, Dea = 0, Macd = 0;
    };
    TValues Take(double close);

private:
    TSma fast_{13, 2}, slow_{27, 2}, signal_{10, 2};
};

class TRsi {
public:
    static constexpr std::array Lengths{7, 14, 24};
    using TValues = std::array<double, Lengths.size()>;
    TValues Take(double close);

private:
    struct TMoves {
        TSma Up, All;
    };
    double previous_ = controls::NoValue;
    std::array<TMoves, Lengths.size()> moves_{{{{7, 1}, {7, 1}}, {{14, 1}, {14, 1}}, {{24, 1}, {24, 1}}}};
};

/// The average price of all minutes so far, weighted by volume.
class TSmoothAverage {
public:
    double Take(double price, double volume);

private:
    double volume_ = 0, average_ = 0;
};

}  // namespace intraday
