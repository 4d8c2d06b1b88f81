#pragma once

#include "pages/DealRow.h"

namespace details {

/// The rows of a table, which asks only for the cells that it shows. Columns go by field numbers.
class ITableRows {
public:
    virtual ~ITableRows() = default;

    virtual int Count() const = 0;
    virtual pages::TDealText Cell(int row, int field) const = 0;
    /// What a numeric column sorts by; nullopt for a cell without a number.
    virtual std::optional<double> Value(int row, int field) const = 0;
    /// A dotted line parts rows whose numbers differ.
    virtual int Group(int row) const = 0;
};

/// A column of a table in design pixels, which are scaled to the width that there is.
struct TTableColumn {
    enum EAlign : qint8 { Left = -1, Centre = 0, Right = 1 };

    int Field = 0;
    int Offset = 0;  // from the start of its block
    int Width = 0;
    EAlign Align = Right;
    QString Heading;
    bool IsText = false;       // sorts by text
    bool HasSeparator = true;  // behind its heading, in the data grid
};
using TTableColumns = std::vector<TTableColumn>;

/// All columns of a table, in the order of their headings.
TTableColumns DealColumns();
TTableColumns MinuteColumns();
TTableColumns BarColumns();
/// Some of them side by side. The offsets are the given ones where there are enough, else the widths add up.
TTableColumns Choose(const TTableColumns& all, std::initializer_list<int> columns,
                     const std::vector<int>& offsets = {});

}  // namespace details
