#pragma once

#include <QStringList>

#include <vector>

namespace quotetable {

class TPriceGrid;

/// The part of a grid that exports write: the rows on screen, or all rows when the user wants them.
struct TGridTable {
    explicit TGridTable(const TPriceGrid& grid);

    /// Of a column: the longest text in bytes, and `extra`.
    int Width(int position, int extra) const;

    QString Caption;  // date, time, market
    QStringList Titles;
    int FirstRow = 1;               // of the grid
    std::vector<QStringList> Rows;  // as on screen, without line ends and the like
};

}  // namespace quotetable
