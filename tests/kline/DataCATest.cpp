#include "IndicatorReferences.h"

#include "formula/IndicatorEntry.h"
#include "foundation/TextTables.h"
#include "kline/indicators/DataCA.h"
#include "kline/painters/Axes.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include <random>

namespace kline {

using datacenter::TKLineBar;
using datacenter::TQuoteCode;

namespace {

const TQuoteCode Code{82, QStringLiteral("0101")};
const TQuoteCode Other{82, QStringLiteral("0102")};

std::vector<TKLineBar> RandomBars(int count, unsigned seed = 1) {
    std::mt19937 random(seed);
    std::vector<TKLineBar> bars;
    int price = 300000;
    for (int i = 0; i < count; ++i) {
        TKLineBar bar{.Time = 3900000000u + quint32(i) * 60, .Open = price};
        bar.Close = price += int(random() % 401) - 200;
        bar.High = std::max(bar.Open, bar.Close) + int(random() % 100);
        bar.Low = std::min(bar.Open, bar.Close) - int(random() % 100);
        bar.OpenInterest = 5000 + quint32(random() % 1000);
        bar.Volume = 1 + quint32(random() % 500);
        bars.push_back(bar);
    }
    return bars;
}

reference::TBars Unscaled(const std::vector<TKLineBar>& bars) {
    reference::TBars result;
    for (const TKLineBar& bar : bars) {
        result.Open.push_back(bar.Open / 100.0);
        result.High.push_back(bar.High / 100.0);
        result.Low.push_back(bar.Low / 100.0);
        result.Close.push_back(bar.Close / 100.0);
        result.Volume.push_back(bar.Volume);
        result.Hold.push_back(bar.OpenInterest);
    }
    return result;
}

const controls::TSeries* FindSeries(const TSubGraphic& pane, const QString& name) {
    for (const auto& series : pane.Series)
        if (series->Name == name) return series.get();
    return nullptr;
}

void ExpectSameSeries(const TSubGraphic& pane, const TSubGraphic& fresh) {
    ASSERT_EQ(pane.Series.size(), fresh.Series.size());
    for (size_t i = 0; i < pane.Series.size(); ++i) {
        const auto* kLine = dynamic_cast<const controls::TKLineSeries*>(pane.Series[i].get());
        const std::string place = (pane.IndicatorName + u' ' + pane.Series[i]->Name).toStdString();
        ASSERT_EQ(pane.Series[i]->GetCount(), fresh.Series[i]->GetCount()) << place;
        for (int bar = 0; bar < pane.Series[i]->GetCount(); ++bar) {
            const auto value = [&](const TSubGraphic& of) {
                return kLine ? static_cast<controls::TKLineSeries&>(*of.Series[i]).GetBar(bar).Close
                             : static_cast<controls::TSingleSeries&>(*of.Series[i]).Values.GetValue(bar);
            };
            ASSERT_NEAR(value(pane), value(fresh), 1e-9 * std::max(1.0, std::abs(value(fresh))))
                << place << " at " << bar;
        }
    }
}

}  // namespace

class DataCA : public testing::Test {
protected:
    DataCA() {
        platform::SetAppFolder(QStringLiteral(DEPLOY_FOLDER));
        foundation::LoadKconstTexts();
        Catalogue.Load();
    }
    ~DataCA() override { platform::SetAppFolder({}); }

    static QStringList IndicatorNames(const foundation::TZBManager& catalogue) {
        QStringList names;
        for (QDomElement group = catalogue.GetRoot().firstChildElement(); !group.isNull();
             group = group.nextSiblingElement())
            for (QDomElement entry = group.firstChildElement(); !entry.isNull();
                 entry = entry.nextSiblingElement())
                names += entry.attribute(QStringLiteral("Name"));
        return names;
    }

    foundation::TZBManager Catalogue{QStringLiteral("klinezbnewver.xml")};
};

TEST_F(DataCA, DeliveredIndicatorsGiveTheTextbookValues) {
    const std::vector<TKLineBar> bars = RandomBars(300);
    const auto expected = reference::Indicators(Unscaled(bars));
    TDataCA manager(Catalogue);
    manager.SetKLineData(Code, bars, 2);
    for (auto indicator = expected.cbegin(); indicator != expected.cend(); ++indicator) {
        TSubGraphic pane;
        ASSERT_TRUE(manager.LoadIndicator(indicator.key(), pane)) << indicator.key().toStdString();
        ASSERT_TRUE(manager.CalcIndicator(Code, pane)) << indicator.key().toStdString();
        for (auto line = indicator->cbegin(); line != indicator->cend(); ++line) {
            const std::string place = (indicator.key() + u' ' + line.key()).toStdString();
            const auto* series = dynamic_cast<const controls::TSingleSeries*>(FindSeries(pane, line.key()));
            ASSERT_TRUE(series) << place;
            ASSERT_EQ(series->GetCount(), 300) << place;
            for (int bar = 0; bar < 300; ++bar) {
                const double value = series->Values.GetValue(bar);
                ASSERT_EQ(controls::HasValue(value), !std::isnan(line.value()[size_t(bar)]))
                    << place << " at " << bar;
                if (!controls::HasValue(value)) continue;
                ASSERT_NEAR(value, line.value()[size_t(bar)], 1e-6) << place << " at " << bar;
            }
        }
    }
}

TEST_F(DataCA, VolumesHaveTheDecimalsOfTheirMarket) {
    std::vector<TKLineBar> bars = RandomBars(50);
    bars.back().OpenInterest = 5004;
    TDataCA manager(Catalogue);
    manager.SetKLineData(Code, bars, 2, 1);
    TSubGraphic pane;
    ASSERT_TRUE(manager.LoadIndicator(foundation::K("str5"), pane));
    const auto newest = [&](const QString& line) {
        EXPECT_TRUE(manager.CalcIndicator(Code, pane));
        return static_cast<const controls::TSingleSeries*>(FindSeries(pane, line))->ValueFromNewest(0);
    };
    EXPECT_EQ(newest(QStringLiteral("成交")), bars.back().Volume / 10.0);
    EXPECT_EQ(newest(QStringLiteral("持仓")), 500.4);
    bars.back().Volume += 15;  // a trade
    manager.UpdateKLineData(Code, bars);
    EXPECT_EQ(newest(QStringLiteral("成交")), bars.back().Volume / 10.0);
    pane.Left.Max = 1.2;
    pane.Left.Min = 0;
    EXPECT_EQ(ValueTicks(pane, pane.Left, 5, 2)[1].Text, "0.3") << "a quarter, as a fifth isn't possible";
}

TEST_F(DataCA, APaneSaysWhenItsFormulaFails) {
    const QDomElement param =
        Catalogue.FindByName(QStringLiteral("MA")).firstChildElement(QStringLiteral("Param"));
    TDataCA manager(Catalogue);
    manager.SetKLineData(Code, RandomBars(50), 2);
    TSubGraphic pane;
    for (const char* value : {"3.5", "3"}) {
        QDomElement(param).setAttribute(QStringLiteral("val"), QString::fromLatin1(value));
        ASSERT_TRUE(manager.LoadIndicator(QStringLiteral("MA"), pane));
        manager.CalcIndicator(Code, pane);
        EXPECT_EQ(pane.Title().contains(QStringLiteral("公式运行出错")), value[1] != 0) << value;
    }
}

/// Sticks and single line segments need a second value for every bar.
TEST_F(DataCA, SeriesOfTwoValuesGetBoth) {
    QDomElement entry = Catalogue.FindByName(QStringLiteral("MA"));
    formula::TIndicator indicator = formula::ReadIndicator(entry);
    indicator.Formula = QStringLiteral("STICKLINE(C>REF(C,1),C,L,0.8,1,CLLIME);PARTLINE(C>0,H,CLYELLOW,3);");
    formula::WriteIndicator(entry, indicator);
    const std::vector<TKLineBar> bars = RandomBars(50);
    TDataCA manager(Catalogue);
    manager.SetKLineData(Code, bars, 2);
    TSubGraphic pane;
    ASSERT_TRUE(manager.LoadIndicator(QStringLiteral("MA"), pane));
    ASSERT_TRUE(manager.CalcIndicator(Code, pane));
    ASSERT_EQ(pane.Series.size(), 2u);
    for (const auto& series : pane.Series) {
        const auto* two = dynamic_cast<const controls::TDblValueSeries*>(series.get());
        ASSERT_TRUE(two);
        EXPECT_EQ(two->Values.GetCount(), 50);
        EXPECT_EQ(two->SecondValues.GetCount(), 50);
    }
    const auto& sticks = static_cast<const controls::TDblValueSeries&>(*pane.Series[0]);
    for (int bar = 1; bar < 50; ++bar) {
        if (bars[size_t(bar)].Close <= bars[size_t(bar) - 1].Close) continue;
        EXPECT_DOUBLE_EQ(sticks.Values.GetValue(bar), bars[size_t(bar)].Close / 100.0);
        EXPECT_DOUBLE_EQ(sticks.SecondValues.GetValue(bar), bars[size_t(bar)].Low / 100.0);
    }
}

/// Updates with several trades in a bar, with a new bar, and with two new bars at once.
TEST_F(DataCA, LiveUpdatesEqualAFreshCalculation) {
    const std::vector<TKLineBar> bars = RandomBars(900);
    std::vector<TKLineBar> known(bars.begin(), bars.begin() + 890);
    known.back().Close += 50;
    TDataCA live(Catalogue);
    TDataCA fresh(Catalogue);
    live.SetKLineData(Code, known, 2);
    fresh.SetKLineData(Code, bars, 2);

    QDomNode marks = Catalogue.FindByName(QStringLiteral("MA")).cloneNode();
    Catalogue.GetRoot().firstChildElement().appendChild(marks);
    formula::TIndicator backwards;
    backwards.Name = QStringLiteral("marks");
    backwards.Formula = QStringLiteral("back:BACKSET(C,5);");
    formula::WriteIndicator(marks.toElement(), backwards);
    const QStringList names = IndicatorNames(Catalogue);
    ASSERT_EQ(names.size(), 17);
    std::vector<TSubGraphic> panes(size_t(names.size()));
    for (int i = 0; i < names.size(); ++i) {
        ASSERT_TRUE(live.LoadIndicator(names[i], panes[size_t(i)]));
        ASSERT_TRUE(live.CalcIndicator(Code, panes[size_t(i)]));
    }
    for (const int count : {890, 891, 893, 893, 894, 900}) {
        live.UpdateKLineData(Code, std::span(bars).first(size_t(count)));
        for (TSubGraphic& pane : panes)
            ASSERT_TRUE(live.CalcIndicator(Code, pane));
    }
    EXPECT_EQ(live.UpdateKLineData(Code, bars), 0);
    for (const TSubGraphic& pane : panes) {
        TSubGraphic expected;
        ASSERT_TRUE(fresh.LoadIndicator(pane.IndicatorName, expected));
        ASSERT_TRUE(fresh.CalcIndicator(Code, expected));
        ExpectSameSeries(pane, expected);
    }
}

TEST_F(DataCA, AnswersQuestionsAboutBars) {
    const std::vector<TKLineBar> bars = RandomBars(10);
    TDataCA manager(Catalogue);
    EXPECT_EQ(manager.FindBarByTime(Code, bars[0].Time), -1);
    EXPECT_EQ(manager.GetBarValues(Code, 0).Time, 0u);
    manager.SetKLineData(Code, bars, 2);
    EXPECT_EQ(manager.FindBarByTime(Code, bars[9].Time), 0);
    EXPECT_EQ(manager.FindBarByTime(Code, bars[4].Time + 1), 4);  // the next later bar
    EXPECT_EQ(manager.FindBarByTime(Code, bars[9].Time + 1), -1);
    EXPECT_EQ(manager.FindBarByTime(Code, bars[0].Time - 1), -1);
    EXPECT_EQ(manager.GetBarValues(Code, 9).Open, 3000.0);
    EXPECT_EQ(manager.GetBarValues(Code, 10).Time, 0u);

    // A compared code gets one bar for each bar of the main code since its own first one.
    manager.SetKLineData(Other, std::span(bars).subspan(4, 3), 0);
    manager.MainId = {Code, datacenter::EPeriodKind::Ticks, 1};
    manager.AlignCompareCode(Other);
    ASSERT_EQ(manager.GetBarCount(Other), 6);
    EXPECT_EQ(manager.GetBars(Other)[0].Close, bars[4].Close);
    EXPECT_EQ(manager.GetBars(Other)[5].Close, bars[6].Close);
    // In the first bar of a longer period, it may begin after the main code.
    manager.MainId.Kind = datacenter::EPeriodKind::Year;
    manager.AlignCompareCode(Other);
    EXPECT_EQ(manager.GetBarCount(Other), 10);
}

TEST_F(DataCA, TakesDataFromOtherCodesAndRemembersHiddenLines) {
    const QTemporaryDir folder;
    platform::SetAppFolder(folder.path());
    platform::WriteFileSafely(folder.filePath(QStringLiteral("User/own.xml")),
                              QStringLiteral("<Root><g><e Name='价差'><Code>far:p,line; own:close;</Code>"
                                             "<Param name='P' itype='合约数据' isource='82|0102_最高价'/>"
                                             "</e></g></Root>")
                                  .toUtf8()
                                  .prepend("<?xml version='1.0' encoding='UTF-8'?>"));
    foundation::TZBManager own(QStringLiteral("own.xml"));
    const std::vector<TKLineBar> bars = RandomBars(50);
    TDataCA manager(own);
    manager.SetKLineData(Code, bars, 2);
    TSubGraphic pane;
    EXPECT_FALSE(manager.LoadIndicator(QStringLiteral("none"), pane));
    ASSERT_TRUE(manager.LoadIndicator(QStringLiteral("价差"), pane));
    EXPECT_EQ(pane.Sources, QStringList(QStringLiteral("82|0102")));
    const auto valueOf = [&pane](size_t line, int bar) {
        return static_cast<controls::TSingleSeries&>(*pane.Series.at(line)).Values.GetValue(bar);
    };
    ASSERT_TRUE(manager.CalcIndicator(Code, pane));
    EXPECT_EQ(valueOf(0, 49), controls::NoValue);
    EXPECT_EQ(valueOf(1, 49), bars[49].Close / 100.0);

    manager.SetKLineData(Other, std::span(bars).subspan(10, 20), 0);
    ASSERT_TRUE(manager.CalcIndicator(Code, pane));
    EXPECT_EQ(valueOf(0, 9), controls::NoValue);
    EXPECT_EQ(valueOf(0, 10), bars[10].High);
    EXPECT_EQ(valueOf(0, 49), bars[29].High);
    // The other code begins each minute a few seconds later.
    std::vector<TKLineBar> later = bars;
    for (TKLineBar& bar : later)
        bar.Time += 5;
    manager.MainId = {Code, datacenter::EPeriodKind::MinuteBars, 1};
    manager.SetKLineData(Other, later, 0);
    ASSERT_TRUE(manager.CalcIndicator(Code, pane));
    EXPECT_EQ(valueOf(0, 20), bars[20].High);

    pane.Series[0]->Visible = false;
    manager.SaveSeriesVisibility(pane);
    own.Load();
    ASSERT_TRUE(manager.LoadIndicator(QStringLiteral("价差"), pane));
    EXPECT_FALSE(pane.Series[0]->Visible);
    EXPECT_TRUE(pane.Series[1]->Visible);
}

}  // namespace kline
