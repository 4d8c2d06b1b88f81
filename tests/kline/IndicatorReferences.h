#pragma once

#include "datacenter/Records.h"

#include <QHash>

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <vector>

/// The delivered indicators, calculated from their textbook definitions with simple loops. `None` stands for
/// a missing value.
namespace reference {

using TValues = std::vector<double>;
using TRule = std::function<double(int bar)>;

inline constexpr double None = std::numeric_limits<double>::quiet_NaN();

struct TBars {
    TValues Open, High, Low, Close, Volume, Hold;
    int Count() const { return int(Close.size()); }
};

inline TValues ForEach(int count, const TRule& rule) {
    TValues values;
    for (int bar = 0; bar < count; ++bar)
        values.push_back(rule(bar));
    return values;
}

/// Applies the rule to the last n values at each bar. The result is `None` if there are fewer, or if one is
/// missing.
inline TValues Window(const TValues& x, int n, const std::function<double(const double* from)>& rule) {
    return ForEach(int(x.size()), [&](int bar) {
        if (bar + 1 < n) return None;
        for (int i = 0; i < n; ++i)
            if (std::isnan(x[bar - i])) return None;
        return rule(&x[bar - n + 1]);
    });
}

inline TValues Sum(const TValues& x, int n) {
    return Window(x, n, [n](const double* from) {
        double sum = 0;
        for (int i = 0; i < n; ++i)
            sum += from[i];
        return sum;
    });
}

inline TValues Average(const TValues& x, int n) {
    return ForEach(int(x.size()), [sum = Sum(x, n), n](int bar) { return sum[bar] / n; });
}

inline TValues Highest(const TValues& x, int n) {
    return Window(x, n, [n](const double* from) { return *std::max_element(from, from + n); });
}
inline TValues Lowest(const TValues& x, int n) {
    return Window(x, n, [n](const double* from) { return *std::min_element(from, from + n); });
}

inline TValues Smoothed(const TValues& x, double weight) {
    double y = None;
    return ForEach(int(x.size()), [&, weight](int bar) {
        if (std::isnan(x[bar])) return None;
        return y = std::isnan(y) ? x[bar] : y * (1 - weight) + x[bar] * weight;
    });
}
inline TValues Exponential(const TValues& x, int n) {
    return Smoothed(x, 2.0 / (n + 1));
}

inline TValues Deviation(const TValues& x, int n) {
    return Window(x, n, [n](const double* from) {
        double mean = 0, squares = 0;
        for (int i = 0; i < n; ++i)
            mean += from[i] / n;
        for (int i = 0; i < n; ++i)
            squares += (from[i] - mean) * (from[i] - mean);
        return std::sqrt(squares / (n - 1));
    });
}
inline TValues MeanDeviation(const TValues& x, int n) {
    return Window(x, n, [n](const double* from) {
        double mean = 0, distance = 0;
        for (int i = 0; i < n; ++i)
            mean += from[i] / n;
        for (int i = 0; i < n; ++i)
            distance += std::abs(from[i] - mean) / n;
        return distance;
    });
}

/// Parabolic stop and reverse over n bars, with steps of 2 % up to 20 %.
inline TValues ParabolicStop(const TBars& b, int n) {
    TValues result(b.Close.size(), None);
    bool rising = b.High[1] - b.High[0] + b.Low[1] - b.Low[0] <= 0;
    double factor = 0.02, stop = None;
    for (int bar = n; bar < b.Count(); ++bar) {
        const double top = *std::max_element(&b.High[bar - n], &b.High[bar]);
        const double bottom = *std::min_element(&b.Low[bar - n], &b.Low[bar]);
        const double target = rising ? top : bottom;
        if (std::isnan(stop)) {
            stop = rising ? bottom : top;
        } else {
            stop += factor * (target - stop);
            const bool reached = rising ? b.High[bar] >= target : b.Low[bar] <= target;
            if (reached) factor = std::min(factor + 0.02, 0.2);
        }
        result[bar] = stop;
        if (rising ? stop >= b.Low[bar] : stop <= b.High[bar]) {
            rising = !rising;
            factor = 0.02;
            stop = None;
        }
    }
    return result;
}

/// The expected values, by the names of the indicator and the line.
inline QHash<QString, QHash<QString, TValues>> Indicators(const TBars& b) {
    const int count = b.Count();
    const TValues &c = b.Close, &h = b.High, &l = b.Low, &v = b.Volume;
    const auto each = [count](const TRule& rule) { return ForEach(count, rule); };
    const auto before = [](const TValues& x, int bar) { return bar > 0 ? x[bar - 1] : None; };
    QHash<QString, QHash<QString, TValues>> all;
    const auto put = [&all](const char* indicator, const char* line, TValues values) {
        all[QString::fromUtf8(indicator)][QString::fromUtf8(line)] = std::move(values);
    };

    for (const int n : {5, 10, 20, 60})
        put("MA", qPrintable(QStringLiteral("ma%1").arg(n)), Average(c, n));
    put("EMA", "ema1", Exponential(c, 12));
    put("EMA", "ema2", Exponential(c, 26));
    put("EMA", "ema3", Exponential(c, 50));

    const TValues middle = Average(c, 26), deviation = Deviation(c, 26);
    put("BOLL", "boll", middle);
    put("BOLL", "ub", each([&](int i) { return middle[i] + 2 * deviation[i]; }));
    put("BOLL", "lb", each([&](int i) { return middle[i] - 2 * deviation[i]; }));
    put("SAR", "止损", ParabolicStop(b, 4));

    put("成交量", "成交", v);
    put("成交量", "均量1", Average(v, 5));
    put("成交量", "均量2", Average(v, 10));
    put("成交量", "持仓", b.Hold);
    double volume = 0;
    const TValues obv = each([&](int i) {
        if (i > 0) volume += c[i] > c[i - 1] ? v[i] : c[i] < c[i - 1] ? -v[i] : 0;
        return volume;
    });
    put("OBV", "obv", obv);
    put("OBV", "maobv", Average(obv, 30));

    const TValues fast = Exponential(c, 12), slow = Exponential(c, 26);
    const TValues dif = each([&](int i) { return fast[i] - slow[i]; });
    const TValues dea = Exponential(dif, 9);
    put("MACD", "dif", dif);
    put("MACD", "dea", dea);
    put("MACD", "macd", each([&](int i) { return 2 * (dif[i] - dea[i]); }));

    const TValues range = each([&](int i) {
        return i == 0 ? None : std::max({h[i] - l[i], std::abs(h[i] - c[i - 1]), std::abs(c[i - 1] - l[i])});
    });
    put("ATR", "tr", range);
    put("ATR", "atr", Average(range, 14));
    const TValues up = each([&](int i) { return h[i] - before(h, i); });
    const TValues down = each([&](int i) { return before(l, i) - l[i]; });
    const auto moves = [&](const TValues& a, const TValues& other) {
        return Sum(each([&](int i) {
                       return std::isnan(a[i]) ? None : a[i] > 0 && a[i] > other[i] ? a[i] : 0;
                   }),
                   14);
    };
    const TValues rises = moves(up, down), falls = moves(down, up), ranges = Sum(range, 14);
    const TValues pdi = each([&](int i) { return rises[i] * 100 / ranges[i]; });
    const TValues mdi = each([&](int i) { return falls[i] * 100 / ranges[i]; });
    const TValues adx =
        Average(each([&](int i) { return std::abs(mdi[i] - pdi[i]) / (mdi[i] + pdi[i]) * 100; }), 6);
    put("DMI", "pdi", pdi);
    put("DMI", "mdi", mdi);
    put("DMI", "adx", adx);
    put("DMI", "adxr", each([&](int i) { return i < 6 ? None : (adx[i] + adx[i - 6]) / 2; }));

    const auto place = [&](int n, double sign) {
        return each([&, top = Highest(h, n), bottom = Lowest(l, n)](int i) {
            return (sign > 0 ? c[i] - bottom[i] : top[i] - c[i]) / (top[i] - bottom[i]) * 100;
        });
    };
    const TValues k = Smoothed(place(9, 1), 1 / 3.0), d = Smoothed(k, 1 / 3.0);
    put("KDJ", "k", k);
    put("KDJ", "d", d);
    put("KDJ", "j", each([&](int i) { return 3 * k[i] - 2 * d[i]; }));
    put("WR", "wr1", place(10, -1));
    put("WR", "wr2", place(6, -1));

    const TValues gain = each([&](int i) { return i == 0 ? None : std::max(c[i] - c[i - 1], 0.0); });
    const TValues change = each([&](int i) { return i == 0 ? None : std::abs(c[i] - c[i - 1]); });
    for (const int n : {1, 2, 3}) {
        const double weight = 1.0 / (n == 3 ? 24 : 6 * n);
        const TValues gains = Smoothed(gain, weight), changes = Smoothed(change, weight);
        put("RSI", qPrintable(QStringLiteral("rsi%1").arg(n)),
            each([&](int i) { return gains[i] / changes[i] * 100; }));
    }

    const TValues typical = each([&](int i) { return (h[i] + l[i] + c[i]) / 3; });
    put("CCI", "cci", each([&, mean = Average(typical, 14), distance = MeanDeviation(typical, 14)](int i) {
            return (typical[i] - mean[i]) / (0.015 * distance[i]);
        }));
    return all;
}

}  // namespace reference
