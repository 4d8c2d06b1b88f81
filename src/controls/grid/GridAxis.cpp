#include "controls/grid/GridAxis.h"

#include <algorithm>

namespace controls {

void TGridAxis::SetDefaultExtent(int extent) {
    extents_.clear();
    defaultExtent_ = extent;
}

bool TGridAxis::SetExtent(int cell, int extent) {
    if (cell < 0 || cell >= count_) throw EInvalidGridOperation("Grid index out of range");
    if (Extent(cell) == extent) return false;
    if (extents_.empty()) extents_.assign(size_t(count_), defaultExtent_);
    extents_[size_t(cell)] = extent;
    return true;
}

void TGridAxis::SetFixedCount(int count, const char* tooMany) {
    if (count < 0) throw EInvalidGridOperation("Grid index out of range");
    if (count >= count_) throw EInvalidGridOperation(tooMany);
    fixedCount_ = count;
}

void TGridAxis::SetCount(int count) {
    count_ = std::max(count, 1);
    if (fixedCount_ >= count_) fixedCount_ = count_ - 1;
    if (!extents_.empty()) extents_.resize(size_t(count_), defaultExtent_);
}

void TGridAxis::Move(int from, int to) {
    if (extents_.empty()) return;
    const auto begin = extents_.begin();
    if (from < to) {
        std::rotate(begin + from, begin + from + 1, begin + to + 1);
    } else {
        std::rotate(begin + to, begin + from, begin + from + 1);
    }
}

TAxisGeometry TGridAxis::Compute(int clientExtent, int lineWidth) const {
    TAxisGeometry g;
    g.LineWidth = lineWidth;
    for (int i = 0; i < fixedCount_; ++i)
        g.FixedBoundary += Extent(i) + lineWidth;
    g.GridExtent = clientExtent;
    g.GridBoundary = g.FullVisibleBoundary = g.FixedBoundary;
    g.LastFullyVisible = first_;
    for (int i = first_; i < count_; ++i) {
        g.GridBoundary += Extent(i) + lineWidth;
        if (g.GridBoundary > clientExtent + lineWidth) {
            g.GridBoundary = clientExtent;
            break;
        }
        g.LastFullyVisible = i;
        g.FullVisibleBoundary = g.GridBoundary;
    }
    return g;
}

int TGridAxis::FirstToShow(int cell, const TAxisGeometry& geometry) const {
    const int room = geometry.GridExtent - geometry.FixedBoundary + geometry.LineWidth;
    int first = cell;
    int used = 0;
    for (int i = cell; i >= fixedCount_; --i) {
        if (Extent(i) > 0) used += Extent(i) + geometry.LineWidth;
        if (used > room) break;
        first = i;
    }
    return first;
}

int TGridAxis::CellAt(int position, const TAxisGeometry& geometry, int shift) const {
    if (position < 0 || position >= geometry.GridBoundary) return -1;
    const bool fixed = position < geometry.FixedBoundary;
    int end = fixed ? 0 : geometry.FixedBoundary - shift;
    for (int i = fixed ? 0 : first_; i < (fixed ? fixedCount_ : count_); ++i) {
        end += Extent(i) + geometry.LineWidth;
        if (position < end) return i;
    }
    return -1;
}

int TGridAxis::StartOf(int cell, const TAxisGeometry& geometry) const {
    int start = cell < fixedCount_ ? 0 : geometry.FixedBoundary;
    for (int i = cell < fixedCount_ ? 0 : first_; i < cell; ++i)
        start += Extent(i) + geometry.LineWidth;
    return start;
}

}  // namespace controls
