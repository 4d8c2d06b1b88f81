#include <QApplication>

#include <algorithm>

#include "datacenter/MarketFixture.h"
#include "quotetable/group/PriceManager.h"
#include "standin/StandInExchange.h"

using namespace datacenter;

namespace quotetable {
namespace {

/// Passes all data to a page, and subscribes what it shows, like the main window.
class TDesk : public TRecordingListener {
public:
    TDesk(TMarketData& market, TZorvanPriceManager& page) : market_(market), page_(page) {
        market.SetListener(this);
    }
    ~TDesk() override { market_.SetListener(nullptr); }
    void OnRealHQ(const TDailyHQ& change) override { page_.OnRealHQ(change); }
    void OnQuotesUpdated() override {
        ++QuoteUpdates;
        page_.OnQuotesUpdated();
    }
    void CodeTablesReloaded() override { page_.ReloadMarkets(); }
    void Subscribe() {
        const QList<TQuoteCode> codes = page_.GetCodes();
        market_.Services().Center.Subscribe({codes.begin(), codes.end()});
    }

private:
    TMarketData& market_;
    TZorvanPriceManager& page_;
};

TEST_F(TProgramFolderTest, AQuoteTableMovesWithTheExchange) {
    standin::StandInExchange exchange;
    exchange.setNow(TestMorning);
    ASSERT_TRUE(exchange.start());
    TMarketData market;
    TSessionTimings timings = QuickTimings();
    timings.Silence = 60000;  // long, so that a busy computer isn't taken for a lost connection
    market.SetTimings(timings);
    TZorvanPriceManager page(market.Services());
    page.LoadSettings({});
    page.SetVisibleMarketsText(QStringLiteral("现货=82"));
    page.resize(900, 500);
    page.show();
    TDesk desk(market, page);
    bool isLoggedIn = false;
    TLoginServer server;
    server.Host = QStringLiteral("127.0.0.1");
    server.Port = exchange.ports().Login;
    market.Login(server, QStringLiteral("demo"), QStringLiteral("demo"), [&](const auto&) {
        isLoggedIn = true;
        market.Start();
    });
    ASSERT_TRUE(WaitFor([&] { return isLoggedIn && market.IsConnected(); }));

    const TPriceGrid& grid = page.Grid();
    ASSERT_TRUE(WaitFor([&] { return page.MarketTabs().GetTabs().Count() == 4; }));
    page.MarketTabs().SetTabIndex(2);
    ASSERT_TRUE(WaitFor([&] { return page.GetCodes().size() == 12; }));
    const auto lastPrice = [&] { return grid.GetCellText(grid.PositionOfColumn(FieldLast), 12).Text; };
    const QString before = lastPrice();
    desk.QuoteUpdates = 0;
    desk.Subscribe();
    ASSERT_TRUE(WaitFor([&] { return desk.QuoteUpdates > 0; }));
    exchange.advance(10);
    EXPECT_TRUE(WaitFor([&] { return lastPrice() != before; }));

    exchange.setExtraCodes(82, 5000);
    EXPECT_TRUE(WaitFor([&] { return grid.CodeCount() == 5000; })) << grid.CodeCount();
    EXPECT_EQ(grid.Row(), 1);
    const auto prices = [&] {
        std::vector<double> values;
        for (const TPriceCode& code : grid.GetAllCodes())
            values.push_back(market.Services().Prices.GetFieldValue(code.Code, FieldLast));
        return values;
    };
    // Waits for all prices. Otherwise this first answer could be taken for that to the later request.
    ASSERT_TRUE(WaitFor([&] { return std::ranges::count(prices(), 0.0) == 0; }));

    // The prices of invisible codes have changed in the meantime. Sorting has to use new ones.
    exchange.advance(60);
    page.Grid().SortByColumn(grid.PositionOfColumn(FieldLast));
    EXPECT_TRUE(WaitFor([&] {
        const std::vector<double> values = prices();
        return values.front() > values.back() && std::is_sorted(values.rbegin(), values.rend());
    }));
}

}  // namespace
}  // namespace quotetable
