#include "kline/indicators/JysSummary.h"

#include "foundation/TextTables.h"
#include "support/ExchangeTest.h"

namespace kline {

using datacenter::EPeriodKind;
using feeds::TBarFeed;

namespace {

constexpr foundation::TSec1900 Monday = 3918499200;

class JysSummary : public TExchangeTest {
protected:
    JysSummary() {
        WriteFile(QStringLiteral("User/Kconst.xml"),
                  "<K><const><StrConst937>a,b,c,d,e,f,g,h,i,j,k,l,m</StrConst937></const>"
                  "<message><str50>,buy,,sell,,,,,,,,short,,cover,,,,,,</str50></message></K>");
        foundation::LoadKconstTexts();
    }

    void Follow(TJYSALLKline& summary) {
        OnHistory = [&](const datacenter::THisEventParam& answer) { summary.TakeHistory(answer); };
        OnQuote = [&](const datacenter::TDailyHQ& change) { summary.TakeQuote(change); };
    }
    static bool IsLoaded(const TJYSALLKline& summary) {
        return std::ranges::none_of(summary.PeriodTexts(),
                                    [](const QString& text) { return text.endsWith(QLatin1String("..")); });
    }
    /// Reads the number of bars since the signal from a text like "a(-3):buy".
    static int BarsSince(const QString& text) { return -text.mid(2).section(u')', 0, 0).toInt(); }
};

}  // namespace

TEST_F(JysSummary, TellsTheLastSignalOfEachPeriod) {
    Connect(Monday + 10 * 3600);
    TJYSALLKline summary(Market.Services());
    Follow(summary);
    summary.SetChart(Code, EPeriodKind::FiveMinuteBars, 3);
    EXPECT_FALSE(summary.IsActive());
    summary.SetActive(true);
    EXPECT_EQ(summary.PeriodTexts()[12], QStringLiteral("m:.."));
    ASSERT_TRUE(WaitFor([&] { return IsLoaded(summary); }));

    // Compares the text for five minutes with the signals of bars that are loaded separately.
    TBarFeed feed(Market.Services());
    OnHistory = [&](const datacenter::THisEventParam& answer) {
        summary.TakeHistory(answer);
        feed.TakeHistory(answer);
    };
    feed.Load({Code, EPeriodKind::FiveMinuteBars, 1}, 1920);
    ASSERT_TRUE(WaitFor([&] { return !feed.IsWaiting() && !feed.Bars().empty(); }));
    TSignalBlock signals;
    signals.Compute(feed.Bars());
    int since = 0;
    while (foundation::KList("str50")[signals.Signal[signals.Signal.size() - 1 - size_t(since)]].isEmpty())
        ++since;
    EXPECT_EQ(BarsSince(summary.PeriodTexts()[3]), since) << summary.PeriodTexts()[3].toStdString();

    // After a trade, the texts are updated automatically.
    int updates = 0;
    QObject::connect(&summary, &TJYSALLKline::Updated, [&] { ++updates; });
    Trade(30);
    EXPECT_TRUE(WaitFor([&] { return updates > 0; }));

    // For a bar of a 15-minute chart, the longer periods are shown grey.
    EXPECT_EQ(summary.MaxPeriodIndex(), 12);
    summary.SetCursor(30, feed.Bars()[feed.Bars().size() - 91].Time);
    EXPECT_EQ(summary.MaxPeriodIndex(), 5);
    since = 0;
    while (foundation::KList("str50")[signals.Signal[signals.Signal.size() - 91 - size_t(since)]].isEmpty())
        ++since;
    EXPECT_EQ(BarsSince(summary.PeriodTexts()[3]), since) << summary.PeriodTexts()[3].toStdString();
    summary.SetChart(Code, EPeriodKind::Day, 1);
    EXPECT_EQ(summary.MaxPeriodIndex(), 12);
}

}  // namespace kline
