#include "quotetable/model/MarketRegistry.h"

#include <QCoreApplication>
#include <QDir>

#include "quotetable/dialogs/MarketTree.h"
#include "quotetable/model/MarketRows.h"
#include "quotetable/ModelFixture.h"
#include "support/NotingDialogs.h"

namespace quotetable {
namespace {

class MarketRegistryTest : public TQuoteTableTest {
protected:
    std::unique_ptr<TMarketRegistry> Open() {
        auto book =
            std::make_unique<TMarketRegistry>(data_, platform::GetUserFolder() + QStringLiteral("market/"));
        book->Refresh();
        return book;
    }
    static QStringList Names(const TMarketRegistry& book) {
        QStringList names;
        for (const auto& market : book.GetMarkets())
            names += book.GetMarketDisplayName(*market);
        return names;
    }

    const TDataFacade data_{Services()};
    const QString sectorFile_ = QStringLiteral("User/market/Custom/能源.BK2");
};

TEST_F(MarketRegistryTest, ListsMarketsAndWritesThemOnce) {
    LoadCodes({{1, "cu03"}});
    auto book = Open();
    EXPECT_EQ(Names(*book).join(u' '), QStringLiteral("自选 套利 沪市 股票 化工 期权"));
    TMarketInfo& copper = *book->FindMarketById(1);
    EXPECT_EQ(TitleLayoutToText(copper.CurrentLayout()),
              QStringLiteral("0,37,9,14,15,17,16,10,11,13,5,7,8,6,4,38"));
    EXPECT_TRUE(copper.Modified);
    EXPECT_TRUE(book->SaveModified());
    EXPECT_FALSE(copper.Modified);
    EXPECT_TRUE(Exists(QStringLiteral("User/market/Fixed/M1.BK2")));
    EXPECT_TRUE(Exists(QStringLiteral("User/market/Custom/自选.BK2")));
    EXPECT_FALSE(Open()->FindMarketById(1)->Modified);
}

TEST_F(MarketRegistryTest, RefreshesInPlaceWhenCodeTablesChange) {
    LoadCodes({{1, "cu03"}, {1, "cu04"}});
    auto book = Open();
    TMarketInfo* first = book->AddSector(QStringLiteral("甲"));
    TMarketInfo* second = book->AddSector(QStringLiteral("乙"));
    first->Codes = {Code(1, "cu03"), Code(1, "cu04")};
    second->Codes = {Code(1, "cu04")};
    first->SubMarkets = {{1, 3}};
    EXPECT_FALSE(book->Refresh()) << "once for each reload";

    LoadCodes({{1, "cu04"}, {1, "zn01", {}, 3}});
    ASSERT_TRUE(book->Refresh());
    EXPECT_EQ(book->Find(first->Handle), first);
    EXPECT_EQ(Texts(BuildMarketRows(*first, data_).Codes), "zn01 cu04") << "a missing code isn't shown";
    EXPECT_EQ(Texts(first->SubMarketCodes), "zn01");
    EXPECT_EQ(Texts(second->Codes), "cu04");
    EXPECT_EQ(Texts(book->FindMarketById(1)->Codes), "cu04 zn01");
    EXPECT_TRUE(Exists(QStringLiteral("User/market/Custom/甲.BK2"))) << "unsaved changes were written first";
}

TEST_F(MarketRegistryTest, ShowsACodeAgainWhenItReturns) {
    LoadCodes({{1, "cu03"}, {1, "cu04"}, {1, "cu05"}});
    {
        auto book = Open();
        TMarketInfo& watchList = *book->GetMarkets()[0];
        watchList.Codes = {Code(1, "cu05"), Code(1, "cu03"), Code(1, "cu04")};
        watchList.Modified = true;
        ASSERT_TRUE(book->SaveModified());
        LoadCodes({{1, "cu04"}, {1, "cu05"}});
        ASSERT_TRUE(book->Refresh());
        EXPECT_EQ(Texts(BuildMarketRows(watchList, data_).Codes), "cu05 cu04");
        EXPECT_TRUE(SwapSectorCodes(watchList, Code(1, "cu05"), Code(1, "cu04")));
        ASSERT_TRUE(book->SaveModified());
    }
    ASSERT_TRUE(Open()->SaveModified());  // a start on that day
    LoadCodes({{1, "cu03"}, {1, "cu04"}, {1, "cu05"}});
    EXPECT_EQ(Texts(BuildMarketRows(*Open()->GetMarkets()[0], data_).Codes), "cu04 cu03 cu05");
}

TEST_F(MarketRegistryTest, KeepsCodesWhoseTableIsMissing) {
    LoadCodes({{1, "cu03"}, {1, "cu04"}});
    {
        auto book = Open();
        TMarketInfo* sector = book->AddSector(QStringLiteral("能源"));
        sector->Codes = {Code(1, "cu04"), Code(5, "600000"), Code(88, "S1")};
        ASSERT_TRUE(book->SaveModified());
    }
    LoadCodes({});
    auto book = Open();
    TMarketInfo* sector = book->FindMarketRecord(CommonSector, QStringLiteral("能源"));
    ASSERT_TRUE(sector);
    EXPECT_EQ(Texts(sector->Codes), "cu04 600000 S1");
    sector->Modified = true;
    ASSERT_TRUE(book->SaveModified());

    LoadCodes({{1, "cu04"}});
    LoadCodes({{5, "600001"}}, datacenter::EServerKind::Stock);
    EXPECT_EQ(Texts(Open()->FindMarketRecord(CommonSector, QStringLiteral("能源"))->Codes), "cu04 600000 S1");
}

TEST_F(MarketRegistryTest, KeepsADamagedFileAsideAndSaysSo) {
    TNotingDialogs dialogs;
    WriteFile(sectorFile_, "damaged");
    auto book = Open();
    TMarketInfo* sector = book->FindMarketRecord(CommonSector, QStringLiteral("能源"));
    ASSERT_TRUE(sector);
    ASSERT_TRUE(book->SaveModified());
    EXPECT_EQ(ReadFile(sectorFile_ + QStringLiteral(".bak")), "damaged");
    EXPECT_GT(ReadFile(sectorFile_).size(), 2000);
    QCoreApplication::processEvents();
    EXPECT_TRUE(dialogs.Shown.join(u' ').contains(sectorFile_ + QStringLiteral(".bak")));
}

TEST_F(MarketRegistryTest, ChecksNamesAndRenamesFiles) {
    auto book = Open();
    QString error;
    EXPECT_FALSE(book->AddSector(QStringLiteral("../x"), {}, &error));
    EXPECT_FALSE(error.isEmpty());
    EXPECT_FALSE(book->AddSector(QStringLiteral("沪市")));
    TMarketInfo* sector = book->AddSector(QStringLiteral(" 能源 "));
    ASSERT_TRUE(sector);
    EXPECT_FALSE(book->AddSector(QStringLiteral("能源"), {}, &error));
    EXPECT_EQ(error, QStringLiteral("板块[能源]已经存在"));
    EXPECT_EQ(book->NewSectorName(), QStringLiteral("新板块0"));
    ASSERT_TRUE(book->SaveModified());

    // The user has moved the sector's file to a folder of his own.
    const QString moved = QStringLiteral("User/market/Custom/我的/能源.BK2");
    WriteFile(moved, ReadFile(sectorFile_));
    QFile::remove(Path(sectorFile_));
    book = Open();
    sector = book->FindMarketRecord(CommonSector, QStringLiteral("能源"));
    ASSERT_TRUE(book->Rename(*sector, QStringLiteral("石油")));
    EXPECT_FALSE(Exists(moved));
    EXPECT_TRUE(Exists(QStringLiteral("User/market/Custom/我的/石油.BK2")));

    // Renaming a sector also renames its categories, in any folder.
    LoadCodes({{1, "cu03"}});
    sector->Types.Codes = {Code(1, "cu03")};
    sector->Types.RootMarkets = {{0, false, 1}};
    sector->Types.Modified = true;
    ASSERT_TRUE(book->SaveMarket(*sector));
    const QString types = QStringLiteral("User/market/石油.Type");
    ASSERT_TRUE(QFile::rename(Path(QStringLiteral("User/market/CodeType/石油.Type")), Path(types)));
    ASSERT_TRUE(QDir().rmdir(Path(QStringLiteral("User/market/CodeType"))));
    ASSERT_TRUE(book->Rename(*sector, QStringLiteral("原油")));
    EXPECT_FALSE(Exists(types));
    book = Open();
    sector = book->FindMarketRecord(CommonSector, QStringLiteral("原油"));
    EXPECT_EQ(Texts(sector->Types.Codes), "cu03");

    TMarketInfo& copper = *book->FindMarketById(1);
    ASSERT_TRUE(book->Rename(copper, QStringLiteral("铜市")));
    EXPECT_EQ(book->GetMarketDisplayName(copper), QStringLiteral("铜市"));
    ASSERT_TRUE(book->Rename(copper, QStringLiteral("沪市")));
    EXPECT_EQ(copper.Name, QStringLiteral("M1"));

    EXPECT_FALSE(book->DeleteSector(copper.Handle));
    EXPECT_FALSE(book->DeleteSector(book->GetMarkets()[0]->Handle));
    const TMarketHandle handle = sector->Handle;
    ASSERT_TRUE(book->DeleteSector(handle));
    EXPECT_FALSE(book->Find(handle));
    EXPECT_FALSE(Exists(QStringLiteral("User/market/Custom/我的/原油.BK2")));
}

TEST_F(MarketRegistryTest, GroupsOptionsByCallsAndPuts) {
    LoadCodes({{210, "m1P"}, {210, "m1C"}, {210, "m2C"}, {210, "x9"}, {210, "cu1P7"}, {210, "cu1-C-7"}},
              datacenter::EServerKind::Options);
    auto book = Open();
    const TMarketTypeInfo& types = book->FindMarketById(210)->Types;
    EXPECT_TRUE(types.Grouped);
    EXPECT_EQ(Texts(types.Codes), "cu1-C-7 cu1P7 m1C m1P m2C x9");
    EXPECT_EQ(types.RootMarkets.size(), 6u);
}

TEST_F(MarketRegistryTest, DoesNotTrustTheCategoriesOfAFile) {
    TMarketInfo market;
    market.Id = 210;
    market.Name = QStringLiteral("M210");
    market.Types.Grouped = true;
    market.Types.Codes = {Code(210, "m1C"), Code(210, "m1P")};
    market.Types.RootMarkets = {{1, false, 0x7FFFFFFF}, {-5, false, -7}};
    market.Types.CurrentLayout();
    WriteFile(QStringLiteral("User/market/CodeType/M210.Type"), WriteMarketTypeFile(market));
    auto book = Open();
    const std::vector<TMarketNode> heads = BuildTypeMarketTree(book->FindMarketById(210)->Types, data_);
    ASSERT_EQ(heads.size(), 1u);
    EXPECT_EQ(heads[0].Children.size(), 1u);
}

}  // namespace
}  // namespace quotetable
