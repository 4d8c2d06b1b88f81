#pragma once

#include "formula/SeriesKernels.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace formula {

using script::HasValue;
using script::NoValue;

/// Returns the first valid price among the bars from..to-1. The others differ little from it.
inline double FindAnchor(const double* x, qsizetype from, qsizetype to) {
    for (; from < to; ++from)
        if (HasValue(x[from]) && std::isfinite(x[from])) return x[from];
    return 0;
}

/// Computes a function over the window of every bar. Long windows cost no more than short ones, and there are
/// no rounding errors that grow as bars are added to a sum and removed again.
///
/// The bars are divided into blocks as long as the window. So every window consists of the end of one block
/// and the beginning of the next. One loop sums a block forwards, for the windows that end in it, and
/// backwards, to prepare its ends for the next block. The processor can do both at the same time.
///
/// The model defines the function:
///   TSum                    the sum of a group of bars, initially of none
///   Anchor(from, to)        called before the windows of a block; bars lie on both sides of `from`
///   Add(sum, bar)           the sum with one more bar, at either end
///   Join(older, newer)      the sum of two adjacent groups
///   Finish(sum, bar)        the result for the window that ends at the bar
///   HasBar(bar)             whether the bar has a value
template <typename TModel>
TSeries SlideWindows(qsizetype size, qint64 window, TModel model) {
    using TSum = typename TModel::TSum;
    if (window > size) return TSeries(size, NoValue);
    const auto n = qsizetype(window);

    TSeries result = TSeries::Uninitialized(size);
    double* out = result.Edit().data();
    qsizetype missing = -1;  // the newest bar without a value; -1 stands for those before the first
    const auto finish = [&](const TModel& current, const TSum& sum, qsizetype bar) {
        missing = current.HasBar(bar) ? missing : bar;
        const double value = current.Finish(sum, bar);
        out[bar] = bar - missing < n ? NoValue : value;
    };

    // For short windows, blocks cost more than they save. These loops have a length that the compiler knows.
    const auto addEach = [&]<qsizetype N>(std::integral_constant<qsizetype, N>) {
        for (qsizetype bar = 0; bar < size; ++bar) {
            model.Anchor(bar, bar + 1);
            TSum sum;
            for (qsizetype i = N - 1; i >= 0; --i)
                sum = model.Add(sum, std::max<qsizetype>(bar - i, 0));
            finish(model, sum, bar);
        }
        return result;
    };
    if (n == 1) return addEach(std::integral_constant<qsizetype, 1>());
    if (n == 2) return addEach(std::integral_constant<qsizetype, 2>());
    if (n == 3) return addEach(std::integral_constant<qsizetype, 3>());

    // ends[i]: the sum of the bars i to n - 1 of the previous block; ends[n] is always empty.
    std::vector<TSum> memory(size_t(2 * (n + 1)));
    TSum* ends = memory.data();
    TSum* nextEnds = ends + n + 1;
    model.Anchor(0, n);
    TModel next = model;
    qsizetype block = 0;
    for (; block + n < size; block += n) {
        next.Anchor(block + n, std::min(block + 2 * n, size));
        TSum begin;
        TSum end;
        for (qsizetype i = 0; i < n; ++i) {
            begin = model.Add(begin, block + i);
            end = next.Add(end, block + n - 1 - i);
            nextEnds[n - 1 - i] = end;
            finish(model, model.Join(ends[i + 1], begin), block + i);
        }
        std::swap(ends, nextEnds);
        model = next;
    }
    TSum begin;
    for (qsizetype i = 0; block + i < size; ++i) {
        begin = model.Add(begin, block + i);
        finish(model, model.Join(ends[i + 1], begin), block + i);
    }
    return result;
}

}  // namespace formula
