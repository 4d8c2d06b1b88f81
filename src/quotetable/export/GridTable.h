#pragma once

#include <QStringList>

#include <vector>

#include "quotetable/export/GridExport.h"

namespace quotetable {

class TPriceGrid;

/// The part of a grid that is exported: the visible rows or all.
struct TGridTable {
    TGridTable(const TPriceGrid& grid, EExportRows which);

    /// Length of the longest text in a column, in GBK bytes, plus `extra`.
    int Width(int position, int extra) const;

    QString Caption;  // date, time, market
    QStringList Titles;
    int FirstRow = 1;               // the grid's row for the first of `Rows`
    std::vector<QStringList> Rows;  // texts on the screen, with blanks instead of control characters
};

}  // namespace quotetable
