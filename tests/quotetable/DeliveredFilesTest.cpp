#include <QDirIterator>

#include "datacenter/MarketData.h"
#include "platform/XmlFile.h"
#include "quotetable/GridSettings.h"
#include "quotetable/ModelFixture.h"
#include "standin/MarketBook.h"

namespace quotetable {
namespace {

/// The first start: the delivered program folder against the stand-in exchange.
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
    ASSERT_EQ(model.Markets().GetMarkets().size(), 6u);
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
