#include "formula/Windows.h"

namespace formula {

namespace {

/// Computes y := a x + (1 - a) y bar by bar, with the differences to a nearby price. So a series of equal
/// values gives exactly that value, and four bars can be computed together without loss of precision.
class TSmoother {
public:
    explicit TSmoother(double weight)
        : a_(weight), b_(1 - weight), b2_(b_ * b_), b3_(b2_ * b_), b4_(b2_ * b2_) {}

    void Run(const double* x, double* out, qsizetype size) {
        qsizetype bar = 0;
        while (bar < size && !HasValue(x[bar]))
            out[bar++] = NoValue;
        if (bar == size) return;
        double y = out[bar] = x[bar];
        constexpr qsizetype BarsPerPrice = 256;
        for (++bar; bar < size;) {
            const qsizetype end = std::min(bar + BarsPerPrice, size);
            price_ = FindAnchor(x, bar, end);
            y_ = y - price_;
            for (; bar + 4 <= end; bar += 4)
                RunFour(x + bar, out + bar);
            for (; bar < end; ++bar)
                RunOne(x[bar], out[bar]);
            y = price_ + y_;
        }
    }

private:
    void RunOne(double x, double& out) {
        if (HasValue(x)) y_ = b_ * y_ + a_ * (x - price_);
        out = HasValue(x) ? price_ + y_ : NoValue;
    }

    void RunFour(const double* x, double* out) {
        if (!(HasValue(x[0]) & HasValue(x[1]) & HasValue(x[2]) & HasValue(x[3]))) {
            for (int i = 0; i < 4; ++i)
                RunOne(x[i], out[i]);
            return;
        }
        // What the four bars add to y. Only `y_` itself has to wait for the result of the previous four.
        const double d0 = a_ * (x[0] - price_);
        const double d1 = a_ * (x[1] - price_) + b_ * d0;
        const double d2 = a_ * (x[2] - price_) + b_ * d1;
        const double d3 = a_ * (x[3] - price_) + b_ * d2;
        out[0] = price_ + (b_ * y_ + d0);
        out[1] = price_ + (b2_ * y_ + d1);
        out[2] = price_ + (b3_ * y_ + d2);
        y_ = b4_ * y_ + d3;
        out[3] = price_ + y_;
    }

    const double a_, b_, b2_, b3_, b4_;
    double price_ = 0;
    double y_ = 0;  // minus the price
};

}  // namespace

TSeries RecursiveAverage(const TSeries& x, qint64 n, qint64 m) {
    if (n == m) return x;
    TSeries result = TSeries::Uninitialized(x.Size());
    TSmoother(double(m) / double(n)).Run(x.Data(), result.Edit().data(), x.Size());
    return result;
}

TSeries DynamicAverage(const TSeries& x, const TSeries& weights) {
    const qsizetype size = std::min(x.Size(), weights.Size());
    TSeries result(x.Size(), NoValue);
    const std::span<double> out = result.Edit();
    bool hasFirst = false;
    double y = 0;
    for (qsizetype bar = 0; bar < size; ++bar) {
        const double weight = weights[bar];
        if (!HasValue(x[bar]) || !(weight > 0 && weight < 1)) continue;
        y = hasFirst ? y + weight * (x[bar] - y) : x[bar];
        hasFirst = true;
        out[size_t(bar)] = y;
    }
    return result;
}

double TParabolicStop::Next(double highest, double lowest, double high, double low) {
    const double target = isRising_ ? highest : lowest;
    if (isFirst_) {
        sar_ = isRising_ ? lowest : highest;
        isFirst_ = false;
    } else {
        sar_ += factor_ * (target - sar_);
        if (isRising_ ? target <= high : target >= low) factor_ += acceleration_;
        factor_ = std::min(factor_, most_);
    }
    const double stop = sar_;
    if (isRising_ ? sar_ >= low : sar_ <= high) {
        isRising_ = !isRising_;
        isFirst_ = true;
        factor_ = acceleration_;
    }
    return stop;
}

}  // namespace formula
