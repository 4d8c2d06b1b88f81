#include "HandWritten.h"

#include "formula/ParseScript.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <random>

namespace {

using bench::TBars;

/// The fastest of several runs, in microseconds. The two versions run alternately, so that other load affects
/// both.
struct TTimes {
    double Formula = 1e12;
    double Hand = 1e12;
};

template <typename TFormula, typename THand>
TTimes Measure(TFormula formula, THand hand) {
    const auto time = [](auto& run) {
        const auto begin = std::chrono::steady_clock::now();
        run();
        return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - begin).count();
    };
    TTimes best;
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(60);
    for (int i = 0; i < 20 || std::chrono::steady_clock::now() < end; ++i) {
        best.Formula = std::min(best.Formula, time(formula));
        best.Hand = std::min(best.Hand, time(hand));
    }
    return best;
}

TBars RandomPrices(size_t size) {
    std::mt19937 random(1);
    TBars prices(size);
    double price = 3000;
    for (double& x : prices)
        x = price = std::clamp(price + (int(random() % 41) - 20) * 0.25, 2500.0, 3500.0);
    return prices;
}

struct TEngine : formula::TParseScript {
    TEngine(const QString& text, const TBars& prices) {
        ResetIfChanged(text);
        if (!Compile(text)) std::printf("%s: %s\n", qPrintable(text), qPrintable(GetErrorText()));
        for (const char* name : {"c", "o", "h", "l", "vol"})
            SetInputArray(QString::fromLatin1(name), script::TSeries(prices));
    }
};

void Print(const char* name, int window, const TTimes& times) {
    std::printf("  %-6s %5d %10.1f %10.1f %8.2f\n", name, window, times.Formula, times.Hand,
                times.Formula / times.Hand);
}

void CompareFunctions(size_t size) {
    const struct {
        const char* Name;
        const char* Formula;
        void (*Hand)(const TBars&, int, TBars&);
    } functions[]{
        {"MA", "r:ma(c,%1)", bench::Average},
        {"SUM", "r:sum(c,%1)", bench::Sum},
        {"EMA", "r:ema(c,%1)", bench::Exponential},
        {"SMA", "r:sma(c,%1,1)", bench::Smoothed},
        {"STD", "r:std(c,%1)", bench::Deviation},
        {"HHV", "r:hhv(c,%1)", bench::Highest},
        {"LLV", "r:llv(c,%1)", bench::Lowest},
        {"COUNT", "r:count(c>3000,%1)", bench::Count},
        {"CROSS", "r:cross(c,3000+0*%1)", bench::Cross},
    };
    std::printf("%zu bars     formula us    hand us    ratio\n", size);
    const TBars prices = RandomPrices(size);
    TBars out(size);
    for (const auto& function : functions)
        for (const int window : {2, 5, 20, 250}) {
            TEngine engine(QString::fromLatin1(function.Formula).arg(window), prices);
            Print(function.Name, window,
                  Measure([&] { engine.Execute(); }, [&] { function.Hand(prices, window, out); }));
        }
    TEngine macd(QStringLiteral("dif:ema(c,12)-ema(c,26); dea:ema(dif,9); macd:(dif-dea)*2"), prices);
    TBars dea(size);
    TBars bars(size);
    Print("MACD", 26, Measure([&] { macd.Execute(); }, [&] { bench::Macd(prices, out, dea, bars); }));
}

void RunSixPanes(size_t size) {
    const char* formulas[]{
        "ma5:ma(c,5); ma10:ma(c,10); ma20:ma(c,20); ma60:ma(c,60); up:ifthen((c>ma5) and (ma5>ma10) and "
        "(ma10>ma20),h*1.01,l*0.99);"
        "s:cross(ma5,ma10)+cross(ma10,ma20)+cross(ma20,ma60);",
        "dif:ema(c,12)-ema(c,26); dea:ema(dif,9); macd:(dif-dea)*2; gold:cross(dif,dea); dead:cross(dea,dif);"
        "trend:ema(ema(ema(c,5),5),5); roc:(trend-ref(trend,1))/ref(trend,1)*100; n:count(macd>0,20)",
        "rsv:=(c-llv(l,9))/(hhv(h,9)-llv(l,9))*100; k:sma(rsv,3,1); d:sma(k,3,1); j:3*k-2*d; buy:cross(k,d) "
        "and (k<20);"
        "sell:cross(d,k) and (k>80);",
        "lc:=ref(c,1); r1:sma(max(c-lc,0),6,1)/sma(abs(c-lc),6,1)*100; "
        "r2:sma(max(c-lc,0),12,1)/sma(abs(c-lc),12,1)*100;"
        "r3:sma(max(c-lc,0),24,1)/sma(abs(c-lc),24,1)*100",
        "mid:ma(c,26); ub:mid+2*std(c,26); lb:mid-2*std(c,26); wide:(ub-lb)/mid*100; out1:cross(c,ub); "
        "out2:cross(lb,c);"
        "least:llv(wide,60); tight:wide<=least*1.1;",
        "typ:=(h+l+c)/3; cci:(typ-ma(typ,14))/(0.015*avedev(typ,14)); "
        "wr:(hhv(h,14)-c)/(hhv(h,14)-llv(l,14))*100; s:sar(10,2,20);"
        "v:ma(vol,5)/ma(vol,20)",
    };
    const TBars prices = RandomPrices(size);
    double total = 0;
    for (const char* text : formulas) {
        TEngine engine(QString::fromLatin1(text), prices);
        total += Measure([&] { engine.Execute(); }, [] {}).Formula;
    }
    std::printf("six panes over %zu bars: %.1f ms together\n", size, total / 1000);
}

}  // namespace

int main() {
    RunSixPanes(40000);
    CompareFunctions(40000);
    CompareFunctions(1000000);
}
