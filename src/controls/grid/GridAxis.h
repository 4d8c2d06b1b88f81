#pragma once

#include <stdexcept>
#include <vector>

namespace controls {

/// A caller asked a grid for something outside its cells. The grid stays as it was.
class EInvalidGridOperation : public std::out_of_range {
public:
    using std::out_of_range::out_of_range;
};

/// Where the cells of one axis lie in a client area of a given size. Positions are client pixels.
struct TAxisGeometry {
    int LineWidth = 0;      ///< room for a line behind every cell
    int FixedBoundary = 0;  ///< end of the fixed cells
    int GridBoundary = 0;   ///< end of the last cell drawn, at most the client extent
    int GridExtent = 0;     ///< client width or height
    int LastFullyVisible = 0;
    int FullVisibleBoundary = 0;  ///< end of the last fully visible cell
};

/// The columns or the rows of a grid: how many, which are fixed, how large each is, and which scrolling cell
/// comes first on screen. Plain arithmetic without a window.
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
    /// Every cell gets the new extent.
    void SetDefaultExtent(int extent);
    /// False when the cell has this extent already.
    bool SetExtent(int cell, int extent);
    /// Below 0: out of range; the count or more: `tooMany` is the message.
    void SetFixedCount(int count, const char* tooMany);
    /// At least 1; the fixed cells become fewer when they no longer fit.
    void SetCount(int count);
    /// Moves the extent of a cell to another place.
    void Move(int from, int to);

    TAxisGeometry Compute(int clientExtent, int lineWidth) const;
    /// The smallest first cell with which `cell` is still fully visible; `cell` itself when it is fixed.
    int FirstToShow(int cell, const TAxisGeometry& geometry) const;
    /// The largest useful first cell: the one that shows the last cell fully.
    int LargestFirst(const TAxisGeometry& geometry) const { return FirstToShow(count_ - 1, geometry); }
    /// The cell at a client position, -1 outside the cells. `shift` is the pixel offset of scrolling cells.
    int CellAt(int position, const TAxisGeometry& geometry, int shift = 0) const;
    /// Start of a fixed or scrolling cell on screen; only meaningful for cells that are on it.
    int StartOf(int cell, const TAxisGeometry& geometry) const;

private:
    std::vector<int> extents_;  // empty, or one for each cell
    int defaultExtent_;
    int count_;
    int fixedCount_ = 1;
    int first_ = 1;
};

}  // namespace controls
