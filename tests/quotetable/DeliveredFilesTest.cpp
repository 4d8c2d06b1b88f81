#include <QDirIterator>
#include <QTest>

#include "datacenter/MarketData.h"
#include "platform/XmlFile.h"
#include "quotetable/files/GridSettings.h"
#include "quotetable/ModelFixture.h"
#include "standin/MarketBook.h"
#include "support/NotingDialogs.h"

namespace quotetable {
namespace {

/// The first start of the program: the delivered program folder with the stand-in exchange.
class DeliveredFilesTest : public TQuoteTableTest {
protected:
    DeliveredFilesTest() {
        const QString deployed = QStringLiteral(DEPLOY_FOLDER);
        QDirIterator files(deployed, QDir::Files, QDirIterator::Subdirectories);
        while (files.hasNext()) {
            const QString file = files.next();
            WriteFile(file.mid(deployed.size()), platform::ReadWholeFile(file));
        }
        const standin::TMarketBook book;
        Services().Markets.SetDocument(book.MarketListFile());
        for (const auto server : {datacenter::EServerKind::Futures, datacenter::EServerKind::Stock,
                                  datacenter::EServerKind::Spot})
            Services().Tables.SetTable(server, book.CodeTableFile(server));
        Services().Prices.LoadFieldFiles();
    }
};

TEST_F(DeliveredFilesTest, GiveEveryMarketItsColumns) {
    TPriceGlobalData model(Services());
    ASSERT_EQ(model.Markets().GetMarkets().size(), 8u);
    for (const auto& market : model.Markets().GetMarkets()) {
        SCOPED_TRACE(model.Markets().GetMarketDisplayName(*market).toStdString());
        EXPECT_FALSE(market->FileName.isEmpty());
        EXPECT_FALSE(market->Modified);
        for (const TTitleMode& mode : market->TitleModes) {
            for (const int column : GetTitleColumnOrder(mode.Layout))
                EXPECT_FALSE(model.GetColumnCaption(column, market.get()).isEmpty()) << column;
        }
    }
    EXPECT_EQ(model.Markets().GetMarkets()[0]->Codes.size(), 6u)
        << "the watch list starts with something to see";
    TGridSettings settings;
    LoadGridOptions(platform::TIniFile(model.GetSettingsFile()), settings);
    EXPECT_EQ(settings.Display.GridLineType, 3);
    EXPECT_TRUE(settings.Display.AutoGrowGridColumnWidth);
    EXPECT_NE(settings.Display.GridLineColor, settings.Display.BackGroundColor);
}

TEST_F(DeliveredFilesTest, AreReadInPlaceWhereNothingCanBeWritten) {
    TNotingDialogs messages;
    const QString user = folder_.filePath(QStringLiteral("User"));
    ASSERT_TRUE(QDir(user).removeRecursively());
    WriteFile("User", QString());  // a file in place of the folder prevents writing even for root
    const QString delivered = QStringLiteral("System/market/market/Fixed/M1.BK2");
    const QByteArray before = ReadFile(delivered);
    {
        TPriceGlobalData model(Services());
        EXPECT_EQ(messages.Shown.size(), 0) << "nothing of the user's is lost yet";
        EXPECT_EQ(model.Markets().GetMarkets()[0]->Codes.size(), 6u);
        TMarketInfo* market = model.Markets().FindMarketById(1);
        EXPECT_GT(market->TitleModes.size(), 1u);
        EXPECT_EQ(platform::TIniFile(model.GetSettingsFile())
                      .ReadInteger(QStringLiteral("PriceGrid"), QStringLiteral("GridLineType")),
                  3);
        market->Modified = true;
        EXPECT_FALSE(model.SaveModified());
        EXPECT_FALSE(model.SaveAll());
        foundation::TellUnsaved();
        EXPECT_EQ(messages.Shown.size(), 1) << messages.Shown.join(u'\n').toStdString();
        EXPECT_EQ(ReadFile(delivered), before);

        ASSERT_TRUE(QFile::remove(user));
        EXPECT_TRUE(model.SaveAll()) << "the folder can be written again";
        EXPECT_TRUE(model.GetSettingsFile().startsWith(user));
        EXPECT_FALSE(market->Modified);
        EXPECT_TRUE(Exists(QStringLiteral("User/market/Fixed/M1.BK2")));
        EXPECT_EQ(ReadFile(delivered), before);
    }
}

TEST_F(DeliveredFilesTest, TellOnceThatColumnsCantBeKept) {
    TNotingDialogs messages;
    ASSERT_TRUE(QDir(Path(QStringLiteral("User/market"))).removeRecursively());
    WriteFile("User/market", QString());  // only this folder isn't writable
    TPriceGlobalData model(Services());
    for (const int id : {1, 82}) {
        TMarketInfo* market = model.Markets().FindMarketById(id);
        market->CurrentLayout()[datacenter::FieldLast].Width = 99;
        market->Modified = true;
        model.NotifyViewers(nullptr, market->Handle, EPriceNotice::TitleModes);
    }
    EXPECT_TRUE(QTest::qWaitFor([&] { return !messages.Shown.isEmpty(); }));
    EXPECT_FALSE(model.SaveAll());
    EXPECT_EQ(messages.Shown.size(), 1) << messages.Shown.join(u'\n').toStdString();
}

TEST_F(DeliveredFilesTest, OpenThePageOnAMarketThatExists) {
    TPriceGlobalData model(Services());
    const QDomDocument document =
        platform::LoadXmlFile(Path(QStringLiteral("NewPages_Control/default/Price.XML"))).Document;
    const QDomElement page = document.documentElement().firstChildElement().firstChildElement();
    const QString markets =
        page.firstChildElement(QStringLiteral("VisibleMarkets")).attribute(QStringLiteral("value"));
    for (const QString& market : markets.split(u','))
        EXPECT_TRUE(model.Markets().FindMarketByName(market.section(u'=', 0, 0))) << market.toStdString();
    const QDomElement grid = page.firstChildElement(QStringLiteral("PriceGrid"));
    EXPECT_TRUE(markets.contains(grid.attribute(QStringLiteral("DefaultMarket"))));
}

}  // namespace
}  // namespace quotetable
