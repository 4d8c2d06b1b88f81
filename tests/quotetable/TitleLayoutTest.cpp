#include "quotetable/model/TitleLayout.h"

#include <algorithm>

#include "datacenter/FieldTable.h"
#include "ModelFixture.h"

namespace quotetable {
namespace {

TTitleLayout Layout(const char* text) {
    return *TextToTitleLayout(QString::fromLatin1(text));
}

std::string Text(const TTitleLayout& layout) {
    return TitleLayoutToText(layout).toStdString();
}

TEST(TitleLayout, ReadsTextsAndKeepsPositionsWithoutGaps) {
    const struct {
        const char* Text;
        const char* Expected;
    } cases[] = {
        {"0,37:64,9", "0,37:64,9"}, {"9,0", "0"},         {"0,999,9", "0,9"},        {"0,9,14,9", "0,14,9"},
        {"0,9:x,14:-3", "0,9,14"},  {"0:80,5", "0:80,5"}, {"0,9:2000000000", "0,9"},
    };
    for (const auto& item : cases)
        EXPECT_EQ(Text(Layout(item.Text)), item.Expected) << item.Text;
    EXPECT_FALSE(TextToTitleLayout(QStringLiteral("0,a,9")));
    EXPECT_FALSE(TextToTitleLayout(QString()));

    std::vector<QString> captions(ColumnCount, QStringLiteral("x"));
    captions[37].clear();
    EXPECT_EQ(Text(*TextToTitleLayout(QStringLiteral("0,37,9"), captions)), "0,9");
}

TEST(TitleLayout, EditsKeepTheInvariant) {
    TTitleLayout layout = Layout("0:10,4:20,5:30,6:40");
    ASSERT_TRUE(MoveTitleColumn(layout, 1, 3));
    EXPECT_EQ(Text(layout), "0:10,5:30,6:40,4:20") << "a width that was made for a column goes with it";
    ASSERT_TRUE(HideTitleColumn(layout, 1));
    EXPECT_EQ(Text(layout), "0:10,6:40,4:20");
    ASSERT_TRUE(ReplaceTitleColumn(layout, 1, 9, true));
    EXPECT_EQ(Text(layout), "0:10,9:40,4:20");
    ASSERT_TRUE(ReplaceTitleColumn(layout, 1, 4, false)) << "a column that is shown elsewhere moves";
    EXPECT_EQ(Text(layout), "0:10,4");
    EXPECT_FALSE(MoveTitleColumn(layout, 1, 2));
    EXPECT_FALSE(HideTitleColumn(layout, -1));

    TTitleLayout notes = Layout("0,200,4,5,6");
    EXPECT_EQ(MoveMemoColumnLast(notes), 4);
    EXPECT_EQ(Text(notes), "0,4,5,6,200");
    EXPECT_EQ(MoveMemoColumnLast(layout), -1);
}

TEST(TitleLayout, RepairsPositionsFromFiles) {
    TTitleLayout layout{};
    layout[9] = {0, 70};
    layout[14] = {7, 1 << 30};
    layout[16] = {7, 0};
    NormalizeTitleLayout(layout);
    EXPECT_EQ(Text(layout), "0,9:70,14,16");
}

TEST(TitleLayout, KnowsWhichColumnsFollowAField) {
    const TColumnDependencies shown = BuildColumnDependencies(Layout("0,3,38,90,174,49,9"));
    EXPECT_EQ(shown[9], (std::vector{3, 38, 90, 174}));
    EXPECT_EQ(shown[14], (std::vector{3, 49, 174}));
    EXPECT_EQ(shown[199], (std::vector{3}));
}

using TitleLayoutOfQuotes = TQuoteTableTest;

TEST_F(TitleLayoutOfQuotes, EachColumnFollowsAllFieldsThatItIsComputedFrom) {
    LoadCodes({{1, "cu03"}});
    const datacenter::TQuoteCode code = Code(1, "cu03").Code;
    datacenter::TQuoteRecord& quote = Quote(1, "cu03");
    for (int field = 0; field < ColumnCount; ++field)
        datacenter::VisitField(quote, field, [&](auto& value) { value = 1000 + 10 * field; });
    quote.High = 9000;  // the column shows the latest price if that is higher
    const auto texts = [&] {
        std::array<QString, ColumnCount> all;
        for (int column = 0; column < ColumnCount; ++column)
            all[size_t(column)] = Services().Prices.GetFieldText(code, column).Text;
        return all;
    };
    for (int field = 0; field < ColumnCount; ++field) {
        const auto before = texts();
        if (!datacenter::VisitField(quote, field, [](auto& value) { value += 100; })) continue;
        const auto after = texts();
        const std::vector<int>& known = GetDependentColumns(field);
        for (int column = 0; column < ColumnCount; ++column)
            EXPECT_TRUE(column == field || before[size_t(column)] == after[size_t(column)] ||
                        std::ranges::find(known, column) != known.end())
                << "column " << column << " after a change of field " << field;
    }
}

}  // namespace
}  // namespace quotetable
