#pragma once

#include "pages/DealRow.h"

namespace details {

/// The rows of a table. The table only asks for the cells that it shows, by row and field number.
class ITableRows {
public:
    virtual ~ITableRows() = default;

    virtual int Count() const = 0;
    virtual pages::TDealText Cell(int row, int field) const = 0;
    /// The number by which a column is sorted; nullopt for a cell without one.
    virtual std::optional<double> Value(int row, int field) const = 0;
    /// Number of the row's group. There is a dotted line between different groups.
    virtual int Group(int row) const = 0;
};

/// A column of a table. Its pixels are scaled to the table's width.
struct TTableColumn {
    enum EAlign : qint8 { Left = -1, Centre = 0, Right = 1 };

    int Field = 0;
    int Offset = 0;  // from the start of its block
    int Width = 0;
    EAlign Align = Right;
    QString Heading;
    bool IsText = false;       // sorts by text
    bool HasSeparator = true;  // after its heading, in the data grid
};
using TTableColumns = std::vector<TTableColumn>;

/// All columns of a table, in the order of their headings.
TTableColumns DealColumns();
TTableColumns MinuteColumns();
TTableColumns BarColumns();
/// Some of the columns, at these offsets. With too few offsets, the columns are placed without gaps.
TTableColumns Choose(const TTableColumns& all, std::initializer_list<int> columns,
                     const std::vector<int>& offsets = {});

}  // namespace details
