#include "script/Series.h"

#include <algorithm>
#include <array>
#include <new>

namespace script {

namespace {

/// Extra capacity for the bars that live updates add, so that most updates don't copy the series.
constexpr qsizetype SpareBars = 64;

}  // namespace

/// Keeps the last memory blocks that this thread has released. A formula creates and drops many series of the
/// same length; allocating such large blocks each time would take longer than the arithmetic.
class TSeries::TSpareBlocks {
public:
    ~TSpareBlocks() {
        IsClosed = true;
        for (TBlock* block : blocks_)
            Free(block);
    }

    TBlock* Take(qsizetype capacity) {
        for (TBlock*& block : blocks_) {
            if (!block || block->Capacity < capacity || block->Capacity / 2 > capacity) continue;
            bytes_ -= Bytes(block->Capacity);
            return std::exchange(block, nullptr);
        }
        return nullptr;
    }

    void Give(TBlock* block) {
        TBlock*& place = blocks_[next_];
        next_ = (next_ + 1) % blocks_.size();
        if (place) bytes_ -= Bytes(place->Capacity);
        Free(std::exchange(place, nullptr));
        if (bytes_ + Bytes(block->Capacity) > MaxBytes) return Free(block);
        bytes_ += Bytes(block->Capacity);
        place = block;
    }

    static size_t Bytes(qsizetype capacity) { return sizeof(TBlock) + size_t(capacity) * sizeof(double); }
    static void Free(TBlock* block) { ::operator delete(block); }

    /// Set when the thread ends. Blocks released later are freed at once.
    static inline thread_local bool IsClosed = false;

private:
    static constexpr size_t MaxBytes = 64 << 20;

    std::array<TBlock*, 8> blocks_{};
    size_t next_ = 0;
    size_t bytes_ = 0;
};

TSeries::TSpareBlocks& TSeries::SpareBlocks() {
    static thread_local TSpareBlocks blocks;
    return blocks;
}

TSeries::TBlock* TSeries::Allocate(qsizetype size, qsizetype capacity) {
    TBlock* spare = TSpareBlocks::IsClosed ? nullptr : SpareBlocks().Take(capacity);
    if (spare) capacity = spare->Capacity;
    void* memory = spare ? spare : ::operator new(TSpareBlocks::Bytes(capacity));
    return new (memory) TBlock{1, size, capacity};
}

void TSeries::Release(TBlock* block) {
    if (!block || block->References.fetch_sub(1, std::memory_order_acq_rel) != 1) return;
    if (TSpareBlocks::IsClosed)
        TSpareBlocks::Free(block);
    else
        SpareBlocks().Give(block);
}

TSeries::TSeries(std::span<const double> values) : TSeries(Uninitialized(qsizetype(values.size()))) {
    std::ranges::copy(values, Edit().begin());
}

TSeries::TSeries(qsizetype size, double value) : TSeries(Uninitialized(size)) {
    std::ranges::fill(Edit(), value);
}

TSeries TSeries::Uninitialized(qsizetype size) {
    TSeries series;
    if (size > 0) series.block_ = Allocate(size, size + SpareBars);
    return series;
}

TSeries::TSeries(const TSeries& other) : block_(other.block_) {
    if (block_) block_->References.fetch_add(1, std::memory_order_relaxed);
}

TSeries::~TSeries() {
    Release(block_);
}

bool TSeries::IsShared() const {
    return block_ && block_->References.load(std::memory_order_acquire) > 1;
}

std::span<double> TSeries::Edit() {
    if (!block_) return {};
    if (IsShared()) *this = TSeries(View());
    return {Values(block_), size_t(block_->Size)};
}

void TSeries::ReplaceNewest(std::span<const double> values) {
    if (values.empty()) return;
    const qsizetype kept = std::max<qsizetype>(Size() - 1, 0);
    const qsizetype size = kept + qsizetype(values.size());
    if (!block_ || IsShared() || size > block_->Capacity) {
        TSeries grown = Uninitialized(size);
        std::copy_n(Data(), kept, Values(grown.block_));
        *this = std::move(grown);
    }
    block_->Size = size;
    std::ranges::copy(values, Values(block_) + kept);
}

bool TSeries::operator==(const TSeries& other) const {
    return std::ranges::equal(View(), other.View());
}

}  // namespace script
