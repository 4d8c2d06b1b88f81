#include "quotetable/export/GridTable.h"

#include <algorithm>

#include "platform/Gbk.h"
#include "quotetable/grid/PriceGrid.h"

namespace quotetable {

namespace {

QString Plain(QString text) {
    std::replace_if(
        text.begin(), text.end(), [](QChar c) { return c.unicode() < 0x20; }, u' ');
    return text;
}

}  // namespace

TGridTable::TGridTable(const TPriceGrid& grid, EExportRows which) : Caption(Plain(grid.GetExportCaption())) {
    const auto textsOf = [&grid](int row) {
        QStringList texts;
        for (int position = 0; position < grid.ColCount(); ++position)
            texts += Plain(grid.GetCellText(position, row).Text);
        return texts;
    };
    const TPriceGrid::TRowRange all{1, grid.CodeCount()};
    const TPriceGrid::TRowRange rows = which == EExportRows::All ? all : grid.GetWholeRows();
    FirstRow = rows.First;
    Titles = textsOf(0);
    for (int row = rows.First; row <= rows.Last; ++row)
        Rows.push_back(textsOf(row));
}

int TGridTable::Width(int position, int extra) const {
    int width = platform::GbkLength(Titles[position]);
    for (const QStringList& row : Rows)
        width = std::max(width, platform::GbkLength(row[position]));
    return width + extra;
}

}  // namespace quotetable
