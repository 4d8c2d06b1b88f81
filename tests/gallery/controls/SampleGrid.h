#pragma once

#include "controls/grid/OptionGrid.h"
#include "gallery/controls/SampleQuotes.h"

/// A price grid with random quotes, in the style of the terminal.
class TSampleGrid : public controls::TOptionGrid {
public:
    explicit TSampleGrid(TSampleQuotes& quotes, QWidget* parent = nullptr);

    /// Changes the price of a code. Its visible cells flash.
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
    std::vector<int> titles_;  // the title in each column
    std::vector<int> widths_;  // set by the user; otherwise -1
};
