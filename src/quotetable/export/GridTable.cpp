#include "quotetable/export/GridTable.h"

#include <algorithm>

#include "platform/Gbk.h"
#include "platform/UserRegistry.h"
#include "quotetable/grid/PriceGrid.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

bool IsPageOnly() {
    const QString key = PriceText(cExportDataRegRoot);
    const QString name = PriceText(cIsExportOnlyCurrentPageData);
    const QString value = platform::ReadRegistry(key, name);
    if (value.isEmpty()) platform::WriteRegistry(key, name, QStringLiteral("1"));
    return value != u"0";
}

QString Plain(QString text) {
    std::replace_if(
        text.begin(), text.end(), [](QChar c) { return c.unicode() < 0x20; }, u' ');
    return text;
}

}  // namespace

TGridTable::TGridTable(const TPriceGrid& grid) : Caption(Plain(grid.GetExportCaption())) {
    const auto textsOf = [&grid](int row) {
        QStringList texts;
        for (int position = 0; position < grid.ColCount(); ++position)
            texts += Plain(grid.GetCellText(position, row).Text);
        return texts;
    };
    TPriceGrid::TRowRange rows{1, grid.CodeCount()};
    if (IsPageOnly()) rows = grid.GetVisibleRange();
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
