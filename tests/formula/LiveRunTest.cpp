#include "FormulaFixture.h"

#include <random>

namespace formula {

/// Tests every function with live updates, on prices with gaps. Functions that depend on all bars, or change
/// old ones, must not be computed from the newest bars alone.
TEST(LiveRun, EqualsARunFromScratch) {
    const char* formulas[]{
        "x:ma(c,5)+wma(c,7)+std(c,9)+avedev(h,6)",
        "x:ema(ema(c,12),5)-sma(ref(c,2),9,2)",
        "x:dma(c,0.1); y:dma(c,h/4000); z:sum(c,0)",
        "x:barslast(cross(c,ma(c,3))); y:count(c>h-2,5); z:barslast(c>99999)",
        "x:filter(c>h-2,3); y:sumbars(c,9000); z:sar(4,2,20)",
        "x:sar(4,2,20); y:ema(c,3)+sar(9,3,30)",
        "x:backset(c>h-2,3); y:tsl(c,-2); z:tsl(c,2)",
        "x:ref(c,count(c>0,4)); y:hhvbars(h,9)+llvbars(l,9)",
        "x:islastbar; y:ref(islastbar,1); z:hhv(islastbar,3)",
        "x:every(c>l,4); y:exist(c>h-1,4); z:longcross(c,l+1,3)",
        "x:cov(c,h,6)+slope(c,5)+forcast(c,8)+devsq(c,4)",
        "x:ifthen(c>ref(c,1),ema(c,3),0-ema(h,3)); drawtext(c>h-2,l,'a',255,1); partline(c>h-2,c,255);",
        "x:c-c[0]",
        "x:5; y:max(c,h)-min(c,l)",
    };
    constexpr int Bars = 400;
    std::mt19937 random(3);
    TSeries close(Bars, 0.0), high(Bars, 0.0), low(Bars, 0.0);
    for (int bar = 0; bar < Bars; ++bar) {
        const double price = 3000 + double(random() % 50);
        close.Edit()[size_t(bar)] = random() % 15 == 0 ? NV : price;
        high.Edit()[size_t(bar)] = price + double(random() % 5);
        low.Edit()[size_t(bar)] = price - double(random() % 5);
    }
    const std::pair<const char*, const TSeries*> inputs[]{{"c", &close}, {"h", &high}, {"l", &low}};

    for (const char* text : formulas) {
        TFormula live(QString::fromLatin1(text));
        ASSERT_TRUE(live.IsCompiled) << text << live.GetErrorText().toStdString();
        int known = Bars - 12;
        for (const auto& [name, series] : inputs)
            live.SetInputArray(QString::fromLatin1(name), TSeries(series->View().first(size_t(known))));
        ASSERT_TRUE(live.Execute()) << text;
        for (const int count : {Bars - 12, Bars - 11, Bars - 8, Bars - 8, Bars - 1, Bars}) {
            for (const auto& [name, series] : inputs) {
                const auto changed = series->View().subspan(size_t(known - 1), size_t(count - known + 1));
                live.SetInputArray(QString::fromLatin1(name), TSeries(changed), true);
            }
            known = count;
            ASSERT_TRUE(live.Execute()) << text;

            TFormula full(QString::fromLatin1(text));
            for (const auto& [name, series] : inputs)
                full.SetInputArray(QString::fromLatin1(name), TSeries(series->View().first(size_t(count))));
            ASSERT_TRUE(full.Execute()) << text;
            ASSERT_EQ(live.GetOutputCount(), full.GetOutputCount()) << text;
            for (int i = 0; i < full.GetOutputCount(); ++i) {
                const TValue& value = full.GetOutputLine(i)->GetValue();
                const TValue& actual = live.GetOutputLine(i)->GetValue();
                ASSERT_EQ(actual.IsSeries(), value.IsSeries()) << text;
                const bool isSame =
                    value.IsSeries() ? bool(IsNear(actual.Series(), value.Series(), 1e-7)) : actual == value;
                ASSERT_TRUE(isSame) << text << ", line " << i << " at " << count;
            }
        }
    }
}

}  // namespace formula
