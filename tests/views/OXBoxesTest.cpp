#include <gtest/gtest.h>

#include "views/ox/Boxes.h"

namespace views {
namespace {

/// The columns as text: "+2..4" rises from level 2 to 4.
std::string Columns(const TOXBoxes& boxes) {
    std::string text;
    int column = 0;
    for (const TOXBox& box : boxes.Boxes()) {
        if (std::exchange(column, box.Column) != box.Column) text += box.Direction > 0 ? " +" : " -";
        text += std::to_string(box.Level) + ",";
    }
    return text;
}

std::string Draw(std::initializer_list<int> prices, int size, int reversal) {
    TOXBoxes boxes;
    boxes.Start(size, reversal);
    foundation::TSec1900 time = 0;
    for (const int price : prices)
        boxes.Add({++time, price});
    return Columns(boxes);
}

TEST(OXBoxesTest, AColumnTurnsAfterTheReversal) {
    EXPECT_EQ(Draw({10, 11, 8}, 1, 2), " -8,9,");            // moves of a single box are ignored at first
    EXPECT_EQ(Draw({10, 12, 11, 13}, 1, 2), " +12,11,13,");  // one box back doesn't start a new column
    EXPECT_EQ(Draw({10, 12, 10, 12}, 1, 2), " +12,11, -10,11, +12,11,");
    EXPECT_EQ(Draw({10, 15}, 1, 2), " +15,14,13,12,11,");
    EXPECT_EQ(Draw({10, 10, 10}, 1, 2), "");
    EXPECT_EQ(Draw({0, 15}, 5, 1), " +3,2,1,");      // exactly on the edges of the boxes
    EXPECT_EQ(Draw({0, -11}, 5, 1), " --3,-2,-1,");  // spreads may have negative prices
}

TEST(OXBoxesTest, ARunningMinuteIsReplaced) {
    TOXBoxes boxes;
    boxes.Start(1, 2);
    boxes.Add({1, 10});
    boxes.Add({2, 12});
    boxes.Add({3, 15});
    boxes.ReplaceLast({3, 9});
    EXPECT_EQ(Columns(boxes), " +12,11, -9,10,11,");
    boxes.ReplaceLast({3, 13});
    EXPECT_EQ(Columns(boxes), " +12,11,13,");
    EXPECT_EQ(boxes.ColumnCount(), 1);
}

TEST(OXBoxesTest, ADamagedPriceDoesNotTakeAllMemory) {
    TOXBoxes boxes;
    boxes.Start(1, 1);
    for (const int price : {1, 2147483647, 1, 2147483647})
        boxes.Add({1, price});
    EXPECT_EQ(boxes.Boxes().size(), TOXBoxes::MaxBoxes);
}

}  // namespace
}  // namespace views
