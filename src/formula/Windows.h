#pragma once

#include "formula/SeriesKernels.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace formula {

using script::HasValue;
using script::NoValue;

/// A price that the bars from..to-1 lie near, so that differences to it are small.
inline double FindAnchor(const double* x, qsizetype from, qsizetype to) {
    for (; from < to; ++from)
        if (HasValue(x[from]) && std::isfinite(x[from])) return x[from];
    return 0;
}

/// Computes something over the window of every bar, at a cost that does not depend on the window's length and
/// without the errors that adding and removing bars would pile up.
///
/// The bars are cut into blocks as long as the window, so every window is the end of one block and the
/// beginning of the next. While a block is walked forwards for the windows that end in it, the same loop
/// walks it backwards to prepare its ends for the next block: two chains of additions that the processor runs
/// side by side.
///
/// The model says what is computed:
///   TSum                    what is known of a group of bars, empty at first
///   Anchor(from, to)        called before a block's windows are computed; bars lie on both sides of `from`
///   Add(sum, bar)           the group with one more bar, on either side
///   Join(older, newer)      two neighbouring groups
///   Finish(sum, bar)        the value of the window that ends at the bar
///   HasBar(bar)             whether the bar has a value
template <typename TModel>
TSeries SlideWindows(qsizetype size, qint64 window, TModel model) {
    using TSum = typename TModel::TSum;
    if (window > size) return TSeries(size, NoValue);
    const auto n = qsizetype(window);

    TSeries result = TSeries::Uninitialized(size);
    double* out = result.Edit().data();
    qsizetype missing = -1;  // the newest bar without a value; before the first bar nothing has one
    const auto finish = [&](const TModel& current, const TSum& sum, qsizetype bar) {
        missing = current.HasBar(bar) ? missing : bar;
        const double value = current.Finish(sum, bar);
        out[bar] = bar - missing < n ? NoValue : value;
    };

    // Short windows, where blocks cost more than they save: loops of a length that the compiler knows.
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

    // ends[i]: the bars i to n - 1 of the block before; ends[n] is always empty.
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
