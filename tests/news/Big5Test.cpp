#include "news/convert/Big5.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

#include "news/convert/CodePairs.h"

namespace news {
namespace {

int Code(const QByteArray& bytes) {
    return uchar(bytes[0]) << 8 | uchar(bytes[1]);
}

TEST(Big5Test, TablesHoldTheSamePairsInTheirOrders) {
    const auto row = [](const TCodePair& pair) { return std::pair(pair.Key, pair.Value); };
    std::set<std::pair<int, int>> there, back;
    std::map<int, int> shared;
    int same = 0;
    ASSERT_EQ(Big5ToGbkTable().size(), 13468u);
    ASSERT_EQ(GbkToBig5Table().size(), 13468u);
    for (size_t at = 0; at < Big5ToGbkTable().size(); ++at) {
        const TCodePair &big5 = Big5ToGbkTable()[at], &gbk = GbkToBig5Table()[at];
        if (at > 0) {
            EXPECT_LT(Big5ToGbkTable()[at - 1].Key, big5.Key);
            EXPECT_LE(GbkToBig5Table()[at - 1].Key, gbk.Key);
        }
        there.insert(row(big5));
        back.insert({gbk.Value, gbk.Key});
        ++shared[gbk.Key];
        same += Code(GbkCodeToBig5(big5.Value)) == big5.Key;
    }
    EXPECT_EQ(there, back);
    EXPECT_EQ(there.size(), 13468u);
    EXPECT_EQ(shared.size(), 13038u);
    std::map<int, int> runs;
    for (const auto& [key, length] : shared)
        ++runs[length];
    EXPECT_EQ(runs, (std::map<int, int>{{1, 12659}, {2, 337}, {3, 36}, {4, 5}, {7, 1}}));
    EXPECT_EQ(same, 13037 + 1);  // and 0x3F3F, which isn't a character

    EXPECT_EQ(row(Big5ToGbkTable().front()), std::pair(0xA140, 0xA1A1));
    EXPECT_EQ(row(Big5ToGbkTable().back()), std::pair(0xF9DC, 0x3F3F));
    EXPECT_EQ(row(GbkToBig5Table()[7]), std::pair(0x8144, 0xC94D));
    EXPECT_EQ(row(GbkToBig5Table().back()), std::pair(0xFE41, 0xDDFC));
    const auto area = [&shared](int lead, int lastLead, int trail, int lastTrail) {
        return std::count_if(shared.begin(), shared.end(), [=](const auto& key) {
            const int first = key.first >> 8, second = key.first & 0xFF;
            return first >= lead && first <= lastLead && second >= trail && second <= lastTrail;
        });
    };
    EXPECT_EQ(area(0x81, 0xA0, 0x40, 0xFE), 2682);
    EXPECT_EQ(area(0xA1, 0xA9, 0xA1, 0xFE), 280);
    EXPECT_EQ(area(0xA8, 0xA9, 0x40, 0xA0), 110);
    EXPECT_EQ(area(0xAA, 0xFE, 0x40, 0xA0), 3466);
    EXPECT_EQ(area(0xB0, 0xF7, 0xA1, 0xFE), 6499);
}

TEST(Big5Test, ConvertsTextsByteForByte) {
    struct TCase {
        const char *Gbk, *Big5;
    };
    const auto bytes = [](const char* hex) { return QByteArray::fromHex(hex); };
    for (const TCase& text : {
             TCase{"41baf342", "41abe142"},  // 后 has two codes in Big5; the higher one is used
             {"d6d0cec441", "a4a4a4e541"},
             {"c5cc", "ba6e"},
             {"caae", "a2cc"},
             {"c1b2", "ed4b"},
             {"b9a6", "a55c"},
             {"a1a1", "a140"},
             {"e1e187f8", "e1e187f8"},  // not in the table
             {"616263a4", "616263"},    // half a character
             {"a40d0a00804100", "a40d0a00804100"},
             {"", ""},
         })
        EXPECT_EQ(ConvertGbkToBig5(bytes(text.Gbk)).toHex(), text.Big5) << text.Gbk;
    EXPECT_EQ(ConvertBig5ToGbk(bytes("b9a4a441b9b9b9")).toHex(), "cdd4d2d2b5ca");
    EXPECT_EQ(ConvertBig5ToGbk(bytes("f9d6a3e1")).toHex(), "3f3fa3e1");
    EXPECT_EQ(GbkCodeToBig5(0x3F3F).toHex(), "f9d6");
    EXPECT_EQ(Big5CodeToGbk(0x41).toHex(), "0041");
}

TEST(Big5Test, ShowsTitlesInTraditionalCharactersAndFindsThem) {
    EXPECT_EQ(ToTraditional(QStringLiteral("国内小麦后市Ａ1 後發")), QStringLiteral("國內小麥後市Ａ1 後發"));
    for (const QString& title : {QStringLiteral("国内小麦后市Ａ1"), QStringLiteral("产区库存里程表")}) {
        EXPECT_EQ(ToSimplified(ToTraditional(title)), title);
        EXPECT_EQ(ToSimplified(title), title);
    }
}

}  // namespace
}  // namespace news
