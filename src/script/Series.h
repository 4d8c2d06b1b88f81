#pragma once

#include <QtGlobal>

#include <atomic>
#include <cmath>
#include <initializer_list>
#include <span>
#include <utility>

namespace script {

/// Marks a bar without a value. A NaN is treated the same way.
inline constexpr double NoValue = 2147483647.0;

/// Whether a bar has a value. `islessgreater` is also false for a NaN.
inline bool HasValue(double value) {
    return std::islessgreater(value, NoValue);
}

/// How far apart two numbers may be by the rounding errors of the calculations before. 20.72 - 20.71, for
/// example, isn't quite 0.01.
inline double Tolerance(double a, double b) {
    return 1e-9 + 1e-12 * std::min(std::abs(a), std::abs(b));
}
inline bool IsAbove(double a, double b) {
    return a - b > Tolerance(a, b);
}
inline bool IsAtLeast(double a, double b) {
    return (a >= b) | (b - a <= Tolerance(a, b));
}

/// One number per bar, with the oldest bar at index 0. Copies share their memory until one of them is written
/// to, so copying is cheap.
class TSeries {
public:
    TSeries() = default;
    explicit TSeries(std::span<const double> values);
    TSeries(std::initializer_list<double> values) : TSeries(std::span(values.begin(), values.size())) {}
    TSeries(qsizetype size, double value);

    /// Allocates `size` bars, which the caller must write at once.
    static TSeries Uninitialized(qsizetype size);

    TSeries(const TSeries& other);
    TSeries(TSeries&& other) noexcept : block_(std::exchange(other.block_, nullptr)) {}
    TSeries& operator=(TSeries other) noexcept {
        std::swap(block_, other.block_);
        return *this;
    }
    ~TSeries();

    qsizetype Size() const { return block_ ? block_->Size : 0; }
    bool IsEmpty() const { return Size() == 0; }
    const double* Data() const { return block_ ? Values(block_) : nullptr; }
    std::span<const double> View() const { return {Data(), size_t(Size())}; }
    double operator[](qsizetype index) const { return Data()[index]; }

    /// Returns the values for writing. If another series shares them, they are copied first.
    std::span<double> Edit();
    bool IsShared() const;

    /// Applies a live update: the first value replaces the newest bar, the others are added after it.
    void ReplaceNewest(std::span<const double> values);

    bool operator==(const TSeries& other) const;

private:
    struct alignas(16) TBlock {
        std::atomic<int> References;
        qsizetype Size;
        qsizetype Capacity;
    };

    class TSpareBlocks;
    static TSpareBlocks& SpareBlocks();

    static TBlock* Allocate(qsizetype size, qsizetype capacity);
    static void Release(TBlock* block);
    static double* Values(TBlock* block) { return reinterpret_cast<double*>(block + 1); }

    TBlock* block_ = nullptr;
};

}  // namespace script
