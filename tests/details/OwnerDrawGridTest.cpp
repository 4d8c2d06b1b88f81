#include "details/OwnerDrawGrid.h"

#include <gtest/gtest.h>

using namespace details;

namespace {

/// Five rows with the values 3, none, 1, 3, 2.
class TFewRows : public ITableRows {
public:
    int Count() const override { return 5; }
    pages::TDealText Cell(int row, int) const override { return {QString::number(row)}; }
    std::optional<double> Value(int row, int) const override { return Values[row]; }
    int Group(int) const override { return 0; }

    const std::optional<double> Values[5] = {3, std::nullopt, 1, 3, 2};
};

QString Order(const TOwnerDrawGrid& grid) {
    QString order;
    for (int row = 0; row < grid.DataRowCount(); ++row)
        order += grid.CellText(0, row);
    return order;
}

}  // namespace

TEST(OwnerDrawGrid, SortsDownThenUpWithEmptyCellsLast) {
    const TFewRows rows;
    TOwnerDrawGrid grid;
    grid.SetColumns(MinuteColumns(), std::vector(7, 50));
    grid.SetRows(&rows);
    EXPECT_EQ(grid.LastSortTime(), -1);
    grid.ClickHeading(1);
    EXPECT_EQ(Order(grid), QStringLiteral("03421"));
    EXPECT_TRUE(grid.HeadingText(1).endsWith(u'↓'));
    grid.ClickHeading(1);
    EXPECT_EQ(Order(grid), QStringLiteral("24031"));
    grid.ClickHeading(0);  // the column of times only reverses the order
    EXPECT_EQ(Order(grid), QStringLiteral("43210"));
    grid.ClickHeading(0);
    EXPECT_EQ(Order(grid), QStringLiteral("01234"));
    grid.ClickHeading(2);
    grid.RestoreOrder();
    EXPECT_EQ(Order(grid), QStringLiteral("01234"));
    EXPECT_EQ(grid.SortColumn(), -1);
}
