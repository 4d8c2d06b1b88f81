#pragma once

#include <stdexcept>
#include <vector>

namespace controls {

/// Thrown if a caller uses a cell outside the grid, which then stays unchanged.
class EInvalidGridOperation : public std::out_of_range {
public:
    using std::out_of_range::out_of_range;
};

/// Where the cells of one axis are in a viewport of a given size, in pixels.
struct TAxisGeometry {
    int LineWidth = 0;      ///< room for a line behind every cell
    int FixedBoundary = 0;  ///< end of the fixed cells
    int GridBoundary = 0;   ///< end of the last visible cell, at most `GridExtent`
    int GridExtent = 0;     ///< width or height of the viewport
    int LastFullyVisible = 0;
    int FullVisibleBoundary = 0;  ///< end of the last fully visible cell
};

/// The columns or the rows of a grid: their number and sizes, how many are fixed, and which scrolling cell is
/// the first on the screen. This class only calculates.
class TGridAxis {
public:
    TGridAxis(int count, int defaultExtent) : defaultExtent_(defaultExtent), count_(count) {}

    int Count() const { return count_; }
    int FixedCount() const { return fixedCount_; }
    int First() const { return first_; }
    int DefaultExtent() const { return defaultExtent_; }
    /// Cells of extent 0 or less are hidden.
    int Extent(int cell) const {
        return size_t(cell) < extents_.size() ? extents_[size_t(cell)] : defaultExtent_;
    }

    void SetFirst(int cell) { first_ = cell; }
    /// Sets the extent of all cells.
    void SetDefaultExtent(int extent);
    /// False if the cell already has this extent.
    bool SetExtent(int cell, int extent);
    /// Throws if `count` is negative or, with the message `tooMany`, if no scrolling cell would be left.
    void SetFixedCount(int count, const char* tooMany);
    /// Sets the number of cells, at least 1. There are fewer fixed cells then if they don't all fit.
    void SetCount(int count);
    /// Moves the extent of a cell to another place.
    void Move(int from, int to);

    TAxisGeometry Compute(int clientExtent, int lineWidth) const;
    /// The smallest first cell with which `cell` is still fully visible; `cell` itself when it is fixed.
    int FirstToShow(int cell, const TAxisGeometry& geometry) const;
    /// The largest useful first cell, with which the last cell is fully visible.
    int LargestFirst(const TAxisGeometry& geometry) const { return FirstToShow(count_ - 1, geometry); }
    /// The cell at a position, -1 outside the cells. `shift` is by how many pixels the scrolling cells are
    /// moved.
    int CellAt(int position, const TAxisGeometry& geometry, int shift = 0) const;
    /// The start of a cell in pixels; only valid for visible cells.
    int StartOf(int cell, const TAxisGeometry& geometry) const;

private:
    std::vector<int> extents_;  // empty, or one for each cell
    int defaultExtent_;
    int count_;
    int fixedCount_ = 1;
    int first_ = 1;
};

}  // namespace controls
