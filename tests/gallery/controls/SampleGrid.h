#pragma once

#include "controls/grid/OptionGrid.h"
#include "gallery/controls/SampleQuotes.h"

/// A price grid over made-up quotes, dressed like the terminal's.
class TSampleGrid : public controls::TOptionGrid {
public:
    explicit TSampleGrid(TSampleQuotes& quotes, QWidget* parent = nullptr);

    /// One code moves; its cells on screen flash.
    void MoveCode(int code);

    int LayoutPasses = 0;

protected:
    void FillCellInfo(controls::TCellInfo& info) override;
    void MoveColumn(int from, int to) override;
    void ColumnWidthChanged(int column) override;
    int FixedColumnWidth(int column) const override { return widths_[size_t(column)]; }
    void LayoutDone() override { ++LayoutPasses; }

private:
    TSampleQuotes& quotes_;
    std::vector<int> titles_;  // title shown at each column
    std::vector<int> widths_;  // given by the user, else -1
};
