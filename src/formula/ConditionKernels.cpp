#include "formula/Windows.h"
#include "foundation/Times.h"

namespace formula {

namespace {

constexpr qsizetype Never = std::numeric_limits<qsizetype>::min() / 2;

/// For every bar, looks for a wanted value among the last n bars, but not beyond a bar without a value.
template <typename TWanted>
TSeries FindBack(const TSeries& x, qint64 n, TWanted isWanted, double found, double notFound) {
    TSeries result = TSeries::Uninitialized(x.Size());
    const std::span<double> out = result.Edit();
    qsizetype wanted = Never;
    qsizetype missing = Never;
    for (qsizetype bar = 0; bar < x.Size(); ++bar) {
        if (!HasValue(x[bar]))
            missing = bar;
        else if (isWanted(x[bar]))
            wanted = bar;
        const bool isFound = wanted > missing && wanted > bar - n;
        out[size_t(bar)] = bar < n - 1 ? NoValue : isFound ? found : notFound;
    }
    return result;
}

}  // namespace

TSeries Shift(const TSeries& x, qint64 n) {
    if (n == 0 || n > x.Size()) return x;
    TSeries result = TSeries::Uninitialized(x.Size());
    const std::span<const double> in = x.View();
    const std::span<double> out = result.Edit();
    const auto distance = std::min(size_t(std::abs(n)), in.size());
    const size_t kept = in.size() - distance;
    std::ranges::copy(in.subspan(n > 0 ? 0 : distance, kept),
                      out.begin() + (n > 0 ? qsizetype(distance) : 0));
    std::ranges::fill(out.subspan(n > 0 ? 0 : kept, distance), NoValue);
    return result;
}

TSeries Every(const TSeries& x, qint64 n) {
    return FindBack(
        x, n, [](double value) { return value < 1; }, 0, 1);
}

TSeries Exists(const TSeries& x, qint64 n) {
    return FindBack(
        x, n, [](double value) { return value >= 1; }, 1, 0);
}

TSeries CountTrue(const TSeries& x, qint64 n) {
    if (n > x.Size()) return TSeries(x.Size(), NoValue);
    TSeries result = TSeries::Uninitialized(x.Size());
    const std::span<double> out = result.Edit();
    const double* bars = x.Data();
    // A NaN isn't counted; windows that contain one have no result anyway.
    const auto isTrue = [](double value) { return int(std::islessgreater(value, 0.0)); };
    qsizetype missing = -1;
    int count = 0;
    for (qsizetype bar = 0; bar < n - 1; ++bar) {
        missing = HasValue(bars[bar]) ? missing : bar;
        count += isTrue(bars[bar]);
        out[size_t(bar)] = NoValue;
    }
    for (qsizetype bar = n - 1; bar < x.Size(); ++bar) {
        missing = HasValue(bars[bar]) ? missing : bar;
        count += isTrue(bars[bar]);
        out[size_t(bar)] = bar - missing < n ? NoValue : double(count);
        count -= isTrue(bars[bar - n + 1]);
    }
    return result;
}

TSeries BarsSinceTrue(const TSeries& x) {
    TSeries result = TSeries::Uninitialized(x.Size());
    const std::span<double> out = result.Edit();
    double bars = NoValue;
    for (size_t bar = 0; bar < out.size(); ++bar) {
        if (x.Data()[bar] != 0)
            bars = 1;
        else if (HasValue(bars))
            ++bars;
        out[bar] = bars;
    }
    return result;
}

TSeries ClearBlocks(const TSeries& x, qint64 n) {
    TSeries result = x;
    const std::span<double> out = result.Edit();
    const auto length = size_t(n);
    for (size_t block = 0; length <= out.size() - block; block += length)
        if (out[block] != 0) std::ranges::fill(out.subspan(block, length), 0.0);
    return result;
}

TSeries BarsToReach(const TSeries& x, double total) {
    // The running total before a bar at which a sum may start. It is dropped when a later one has the same or
    // a lower total, as that one needs fewer bars.
    struct TStart {
        double Total;
        qsizetype Bar;
    };
    std::vector<TStart> starts;
    TSeries result(x.Size(), NoValue);
    const std::span<double> out = result.Edit();
    double sum = 0;
    for (qsizetype bar = 0; bar < x.Size(); ++bar) {
        if (!HasValue(x[bar])) {  // sums don't extend across it
            starts.clear();
            sum = 0;
            continue;
        }
        while (!starts.empty() && starts.back().Total >= sum)
            starts.pop_back();
        starts.push_back({sum, bar});
        sum += x[bar];
        const auto behind = std::ranges::upper_bound(starts, sum - total, {}, &TStart::Total);
        if (behind != starts.begin()) out[size_t(bar)] = double(bar - std::prev(behind)->Bar + 1);
    }
    return result;
}

TSeries DateParts(const TSeries& times, EDatePart part) {
    TSeries result = TSeries::Uninitialized(times.Size());
    const std::span<double> out = result.Edit();
    quint32 day = 0;
    double value = NoValue;
    for (size_t bar = 0; bar < out.size(); ++bar) {
        const double time = std::nearbyint(times.Data()[bar]);
        if (!(time >= 0 && time <= std::numeric_limits<quint32>::max()) || !HasValue(time)) {
            out[bar] = NoValue;
            continue;
        }
        const auto seconds = foundation::TSec1900(time);
        if (!HasValue(value) || foundation::Sec1900ToDayNumber(seconds) != day) {
            day = foundation::Sec1900ToDayNumber(seconds);
            const int date = foundation::Sec1900ToYmd(seconds);
            value = part == EDatePart::Year    ? date / 10000
                    : part == EDatePart::Month ? date / 100 % 100
                                               : date % 100;
        }
        out[bar] = value;
    }
    return result;
}

}  // namespace formula
