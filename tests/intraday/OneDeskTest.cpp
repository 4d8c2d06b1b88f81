#include "details/DealListPane.h"
#include "intraday/PageFixture.h"
#include "kline/page/ChartPanel.h"
#include "quotetable/group/PriceManager.h"

namespace intraday {
namespace {

class OneDeskTest : public TChartPageTest {};

/// One code in five pages: each fills, then all grow with the same trades and agree.
TEST_F(OneDeskTest, AllPagesOfACodeTellTheSame) {
    Connect(Tuesday + 10 * 3600);
    datacenter::TMarketServices& services = live_->Market.Services();
    const datacenter::TQuoteCode code{82, QStringLiteral("0101")};
    const datacenter::TQuoteRecord& quote = *services.Prices.GetQuoteRecord(code);

    quotetable::TZorvanPriceManager table(services);
    live_->Add(table);
    table.LoadSettings({});
    table.SetVisibleMarketsText(QStringLiteral("现货=82"));
    table.resize(900, 500);
    table.show();
    table.ReloadMarkets();
    const auto showsCode = [&] { return table.GetCodes().contains(code); };
    for (int tab = 0; tab < table.MarketTabs().GetTabs().Count() && !showsCode(); ++tab) {
        table.MarketTabs().SetTabIndex(tab);
        WaitFor(showsCode, 200);
    }
    ASSERT_TRUE(showsCode());
    const quotetable::TPriceGrid& grid = table.Grid();
    const auto cell = [&](int field) {
        return grid.GetCellText(grid.PositionOfColumn(field), 1).Text;  // the market's first code
    };

    kline::TChartPanel chart(services);
    live_->Add(chart);
    chart.resize(600, 400);
    chart.show();
    chart.SetPeriod(datacenter::EPeriodKind::MinuteBars, 1);
    chart.SetCode(code);
    const auto bars = [&] { return chart.Chart().Bars().Bars; };

    details::TAcceptListGraph deals(services, nullptr);
    live_->Add(deals);
    deals.SetCode(code);
    TDailyPanel& day = Open("82|0101");
    TTickPanel2& ticks = OpenTicks("82|0101");
    const TDailyCA& trades = ticks.Graphic().Chart.Main.Minutes;

    for (int i = 0; i < 8; ++i) {
        const auto isCurrent = [&] {
            return !bars().empty() && !deals.ShownDeals().empty() && trades.GetRecordCount() > 0 &&
                   Minutes(day).GetRecord(9999).DayVolume == quote.Volume &&
                   trades.GetRecord(9999).DayVolume == quote.Volume &&
                   deals.ShownDeals().back().Time == quote.Time && bars().back().Close == quote.Last;
        };
        ASSERT_TRUE(WaitFor(isCurrent, 5000)) << "after " << i << " trades";
        EXPECT_EQ(Minutes(day).GetRecord(9999).Last, quote.Last);
        EXPECT_EQ(trades.GetRecord(9999).Last, quote.Last);
        EXPECT_EQ(deals.ShownDeals().back().Price, quote.Last);
        EXPECT_EQ(cell(datacenter::FieldLast),
                  services.Prices.GetFieldText(code, datacenter::FieldLast).Text);
        EXPECT_EQ(cell(datacenter::FieldVolume), QString::number(quote.Volume));
        quint32 volume = 0;
        for (const datacenter::TKLineBar& bar : bars())
            volume += bar.Time >= Tuesday ? bar.Volume : 0;
        EXPECT_EQ(volume, quote.Volume);
        const quint32 before = quote.Volume;
        live_->Exchange.advance(10);
        ASSERT_TRUE(WaitFor([&] { return quote.Volume > before; }));
    }
}

}  // namespace
}  // namespace intraday
