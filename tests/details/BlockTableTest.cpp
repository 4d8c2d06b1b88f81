#include "details/BlockTable.h"

#include <gtest/gtest.h>

#include <QKeyEvent>

#include "details/CellDrawing.h"

using namespace details;

namespace {

class TNumberRows : public ITableRows {
public:
    int Count() const override { return Rows; }
    pages::TDealText Cell(int row, int) const override { return {QString::number(row)}; }
    std::optional<double> Value(int row, int) const override { return row; }
    int Group(int row) const override { return row / 7; }

    int Rows = 45;
};

class BlockTableTest : public testing::Test {
protected:
    BlockTableTest() {
        TTableColumn column;
        column.Width = 100;
        table_.SetColumns({column});
        table_.SetValid(true);
        table_.SetRows(&rows_);
        // Room for two blocks of ten lines.
        const int line = RowFont({}, 10, true)->Height() + 2;
        table_.resize(210, 22 + line + 10 * line + 1);
        table_.ShowNewest();
    }
    void GoToTop() {
        table_.SetCurrentRow(0);
        ASSERT_EQ(table_.FirstRow(), 0);
    }

    TNumberRows rows_;
    TBlockTable table_;
};

}  // namespace

TEST_F(BlockTableTest, KeysMoveRowsBlocksAndPages) {
    ASSERT_EQ(table_.PageRows(), 20);
    EXPECT_EQ(table_.FirstRow(), 25);
    EXPECT_EQ(table_.CurrentRow(), 44);
    GoToTop();
    const struct {
        Qt::Key Key;
        int First, Current;
    } steps[] = {
        {Qt::Key_PageDown, 20, 39}, {Qt::Key_PageDown, 25, 44}, {Qt::Key_Down, 25, 44},
        {Qt::Key_Left, 25, 34},     {Qt::Key_Left, 15, 24},     {Qt::Key_Right, 15, 34},
        {Qt::Key_Right, 25, 44},    {Qt::Key_PageUp, 5, 5},     {Qt::Key_Up, 4, 4},
    };
    for (const auto& step : steps) {
        table_.MoveBy(step.Key);
        EXPECT_EQ(table_.FirstRow(), step.First) << step.Key;
        EXPECT_EQ(table_.CurrentRow(), step.Current) << step.Key;
    }
    EXPECT_EQ(table_.RowAt({150, table_.height() - 5}), 4 + 19);
    EXPECT_EQ(table_.RowAt({150, 3}), -1);
}

TEST_F(BlockTableTest, EarlierRowsAreAskedForAndTheKeyIsDoneOnce) {
    int asked = 0;
    bool hasOlder = true;
    table_.LoadOlder = [&] { return ++asked, hasOlder; };
    GoToTop();
    table_.MoveBy(Qt::Key_PageUp);
    EXPECT_EQ(asked, 1);
    rows_.Rows += 100;
    table_.RowsInserted(100);
    EXPECT_EQ(table_.FirstRow(), 80);
    rows_.Rows += 10;
    table_.RowsInserted(10);  // rows that arrive later don't scroll the table
    EXPECT_EQ(table_.FirstRow(), 90);

    hasOlder = false;
    GoToTop();
    table_.MoveBy(Qt::Key_Up);
    rows_.Rows += 5;
    table_.RowsInserted(5);
    EXPECT_EQ(table_.CurrentRow(), 5);
}

TEST_F(BlockTableTest, TheNewestRowIsFollowedOnlyFromTheLastOne) {
    ++rows_.Rows;
    table_.RowsAppended();
    EXPECT_EQ(table_.CurrentRow(), 45);
    EXPECT_EQ(table_.FirstRow(), 26);
    table_.SetCurrentRow(30);
    ++rows_.Rows;
    table_.RowsAppended();
    EXPECT_EQ(table_.CurrentRow(), 30);
    EXPECT_EQ(table_.FirstRow(), 26);
}

TEST(KeyPace, HeldKeysAreThinned) {
    TKeyPace pace;
    EXPECT_TRUE(pace.Pass(1000));
    EXPECT_FALSE(pace.Pass(1100));
    EXPECT_TRUE(pace.Pass(1101));
    EXPECT_TRUE(pace.Pass(0));
}
