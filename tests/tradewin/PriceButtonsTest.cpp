// Tests of the live prices in an order window, with quotes of a stand-in exchange.

#include <QPushButton>
#include <QTemporaryDir>

#include "controls/skin/Theme.h"
#include "foundation/Texts.h"
#include "platform/Paths.h"
#include "support/LivePages.h"
#include "tradedesk/PriceButtons.h"
#include "tradewin/ClientMain.h"

TEST(PriceButtonsTest, PricesAreLiveOrFaintAndAFieldIsFilledOnce) {
    const QTemporaryDir folder;
    platform::SetAppFolder(folder.path());
    TLivePages pages;
    ASSERT_TRUE(pages.Connect(datacenter::TestMorning));
    {
        tradewin::TfrmClient client(pages.Market.Services());
        pages.Add(client);
        QWidget window;
        tradedesk::TPriceButtons prices(client, &window, 1);
        QStringList asks;
        QObject::connect(&prices, &tradedesk::TPriceButtons::FirstAsk, &window,
                         [&](const QString& price) { asks += price; });
        const auto isFaint = [&] {
            return prices.btnSellPrice->palette().color(QPalette::ButtonText) == controls::theme::DimText;
        };

        prices.SetContract(QStringLiteral("CU04"));
        EXPECT_TRUE(asks.isEmpty());  // prices from an old file don't count
        ASSERT_TRUE(pages.Subscribe());
        ASSERT_TRUE(WaitFor([&] { return prices.LiveQuote() != nullptr && !asks.isEmpty(); }));
        EXPECT_FALSE(isFaint());
        EXPECT_EQ(prices.btnSellPrice->text(),
                  QStringLiteral("%1/%2").arg(asks[0]).arg(prices.LiveQuote()->Ask[0].Volume));
        const QString shown = prices.btnBuyPrice->text();
        pages.Exchange.advance(60);
        EXPECT_TRUE(WaitFor([&] { return prices.btnBuyPrice->text() != shown; }));
        EXPECT_EQ(asks.size(), 1);

        // The exchange gives the contract another number and price unit.
        pages.Exchange.changeCodes([](std::vector<standin::TInstrument>& list) {
            std::swap(list[0].Record.NumericCode, list[1].Record.NumericCode);
            list[1].Record.Decimals = 2;
        });
        ASSERT_TRUE(WaitFor([&] { return prices.Code().Code == QStringLiteral("cu03"); }));
        EXPECT_EQ(prices.btnSellPrice->text(), QStringLiteral("0.0/0")) << "no price of the other contract";
        ASSERT_TRUE(pages.Subscribe());
        ASSERT_TRUE(WaitFor([&] { return prices.LiveQuote() != nullptr; }));
        EXPECT_EQ(prices.btnSellPrice->text().section(u'/', 0, 0),
                  foundation::ScaledIntToText(prices.LiveQuote()->Ask[0].Price, 2));
        EXPECT_EQ(asks.size(), 1) << "what was typed stays";
        pages.Exchange.advance(86400);
        EXPECT_TRUE(WaitFor([&] { return asks.size() == 2; }))
            << "yesterday's price doesn't stay in the field";
        prices.SetContract(QStringLiteral("CJ05"));
        ASSERT_TRUE(pages.Subscribe());
        EXPECT_TRUE(WaitFor([&] { return asks.size() == 3; }));
        pages.Exchange.advance(11 * 3600);
        EXPECT_TRUE(WaitFor([&] { return asks.size() == 4; })) << "nor the day's price in the night";

        pages.Exchange.stop();
        EXPECT_TRUE(WaitFor(isFaint));
        EXPECT_EQ(prices.LiveQuote(), nullptr);
        pages.Market.Shutdown();
    }
    platform::SetAppFolder({});
}
