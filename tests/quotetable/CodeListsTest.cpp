#include "quotetable/model/CodeLists.h"

#include "quotetable/ModelFixture.h"

namespace quotetable {
namespace {

class CodeListsTest : public TQuoteTableTest {
protected:
    const TDataFacade data_{Services()};
};

TEST_F(CodeListsTest, InsertsOnlyNewCodes) {
    const TPriceCodes abc{Code(1, "A"), Code(1, "B"), Code(1, "C")};
    TPriceCodes list{Code(1, "X"), Code(1, "Y")};
    EXPECT_TRUE(InsertPriceCodes(abc, list, 1));
    EXPECT_EQ(Texts(list), "X C B A Y");
    list = {Code(1, "X"), Code(1, "B")};
    EXPECT_TRUE(InsertPriceCodes(abc, list, -1));
    EXPECT_EQ(Texts(list), "X B C A");
    EXPECT_TRUE(Code(1, "1234567890123456a") == Code(1, "1234567890123456b"));
}

TEST_F(CodeListsTest, OrdersAndHidesTheRowsOfAMarket) {
    LoadCodes({{55, "A", QStringLiteral("尿素")},
               {55, "C", QStringLiteral("甲醇")},
               {55, "B", QStringLiteral("乙二醇")}});
    EXPECT_EQ(Texts(GetMarketPriceCodes(55, data_)), "B C A") << "the built-in order";
    WriteFile("User/ReArrangeCodeS.ini", QStringLiteral("\r\n"));
    EXPECT_EQ(Texts(GetMarketPriceCodes(55, data_)), "A C B");
    WriteFile("User/ReArrangeCodeS.ini", QStringLiteral("甲\r\n醇\r\n"));
    EXPECT_EQ(Texts(GetMarketPriceCodes(55, data_)), "C B A");
    WriteFile("User/ReArrangeCodeS.ini", QString());
    WriteFile("User/ArrangeMarCodes.txt", QStringLiteral("1=A\r\n55=b,a,q,q,q\r\n"));
    EXPECT_EQ(Texts(GetMarketPriceCodes(55, data_)), "B A C");
    WriteFile("User/NotShowCodes.ini", QStringLiteral("[化工]\r\nb=\r\n[其他]\r\nA=\r\n"));
    EXPECT_EQ(Texts(GetMarketPriceCodes(55, data_)), "C A");
}

TEST_F(CodeListsTest, StoresListsInFiles) {
    LoadCodes({{1, "cu03"}, {1, "cu04"}});
    const QString file = Path(QStringLiteral("list.CDS"));
    ASSERT_TRUE(ExportCodeListFile(file, {Code(1, "cu04"), Code(1, "gone"), Code(1, "cu03")}, data_));
    const QByteArray bytes = platform::ReadWholeFile(file);
    EXPECT_EQ(bytes.first(11).toHex(), "0200000001000463753034");
    EXPECT_EQ(bytes.size(), 4 + 2 * 20);
    EXPECT_EQ(Texts(*ImportCodeListFile(file, data_)), "cu04 cu03");
    ASSERT_TRUE(platform::WriteFileSafely(file, bytes.first(30)));
    EXPECT_FALSE(ImportCodeListFile(file, data_));
}

}  // namespace
}  // namespace quotetable
