#include "HandWritten.h"

#include <cmath>

namespace bench {

void Sum(const TBars& x, int n, TBars& out) {
    double sum = 0;
    for (int i = 0; i < int(x.size()); ++i) {
        sum += x[i];
        if (i >= n) sum -= x[i - n];
        out[i] = sum;
    }
}

void Average(const TBars& x, int n, TBars& out) {
    double sum = 0;
    for (int i = 0; i < int(x.size()); ++i) {
        sum += x[i];
        if (i >= n) sum -= x[i - n];
        out[i] = sum / n;
    }
}

void Exponential(const TBars& x, int n, TBars& out) {
    const double weight = 2.0 / (n + 1);
    double y = x[0];
    for (int i = 0; i < int(x.size()); ++i)
        out[i] = y += weight * (x[i] - y);
}

void Smoothed(const TBars& x, int n, TBars& out) {
    const double weight = 1.0 / n;
    double y = x[0];
    for (int i = 0; i < int(x.size()); ++i)
        out[i] = y += weight * (x[i] - y);
}

void Deviation(const TBars& x, int n, TBars& out) {
    double sum = 0;
    double squares = 0;
    for (int i = 0; i < int(x.size()); ++i) {
        sum += x[i];
        squares += x[i] * x[i];
        if (i >= n) {
            sum -= x[i - n];
            squares -= x[i - n] * x[i - n];
        }
        out[i] = std::sqrt((n * squares - sum * sum) / (double(n) * (n - 1)));
    }
}

namespace {

/// Remembers the position of the extreme value, and only searches the window again when that bar has left it.
template <typename TBetter>
void Extreme(const TBars& x, int n, TBars& out, TBetter isBetter) {
    int best = 0;
    for (int i = 0; i < int(x.size()); ++i) {
        if (best <= i - n) {
            best = i - n + 1;
            for (int j = best + 1; j < i; ++j)
                if (isBetter(x[j], x[best])) best = j;
        }
        if (isBetter(x[i], x[best])) best = i;
        out[i] = x[best];
    }
}

}  // namespace

void Highest(const TBars& x, int n, TBars& out) {
    Extreme(x, n, out, [](double a, double b) { return a >= b; });
}

void Lowest(const TBars& x, int n, TBars& out) {
    Extreme(x, n, out, [](double a, double b) { return a <= b; });
}

void Count(const TBars& x, int n, TBars& out) {
    int count = 0;
    for (int i = 0; i < int(x.size()); ++i) {
        count += x[i] > 3000;
        if (i >= n) count -= x[i - n] > 3000;
        out[i] = count;
    }
}

void Cross(const TBars& x, int, TBars& out) {
    out[0] = 0;
    for (int i = 1; i < int(x.size()); ++i)
        out[i] = x[i - 1] <= 3000 && x[i] > 3000;
}

void Macd(const TBars& x, TBars& dif, TBars& dea, TBars& macd) {
    double fast = x[0];
    double slow = x[0];
    double signal = 0;
    for (int i = 0; i < int(x.size()); ++i) {
        fast += 2.0 / 13 * (x[i] - fast);
        slow += 2.0 / 27 * (x[i] - slow);
        dif[i] = fast - slow;
        signal += 0.2 * (dif[i] - signal);
        dea[i] = signal;
        macd[i] = (dif[i] - signal) * 2;
    }
}

}  // namespace bench
