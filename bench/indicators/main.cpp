// Compares the update after a new trade with a full calculation: for six delivered indicators over 40,000
// bars, and for each delivered indicator by itself.

#include "foundation/TextTables.h"
#include "kline/indicators/DataCA.h"
#include "platform/Paths.h"

#include <QElapsedTimer>

#include <algorithm>
#include <cstdio>
#include <random>

namespace {

using datacenter::TKLineBar;

const datacenter::TQuoteCode Code{82, QStringLiteral("0101")};

std::vector<TKLineBar> RandomBars(quint32 count) {
    std::mt19937 random(1);
    std::vector<TKLineBar> bars;
    int price = 300000;
    for (quint32 i = 0; i < count; ++i) {
        price += int(random() % 201) - 100;
        bars.push_back({.Time = 3800000000u + i * 60,
                        .Open = price,
                        .High = price + 90,
                        .Low = price - 90,
                        .Close = price + int(random() % 101) - 50,
                        .Volume = 1 + quint32(random() % 100)});
    }
    return bars;
}

/// Returns the median time of many runs, in microseconds.
template <typename TRun>
double Median(TRun run) {
    std::vector<double> times;
    for (int i = 0; i < 101; ++i) {
        QElapsedTimer timer;
        timer.start();
        run();
        times.push_back(double(timer.nsecsElapsed()) / 1000);
    }
    std::ranges::nth_element(times, times.begin() + 50);
    return times[50];
}

void Compare(const char* title, foundation::TZBManager& catalogue, const QStringList& names) {
    std::vector<TKLineBar> bars = RandomBars(40000);
    kline::TDataCA manager(catalogue);
    manager.SetKLineData(Code, bars, 2);
    std::vector<kline::TSubGraphic> panes(size_t(names.size()));
    for (size_t i = 0; i < panes.size(); ++i)
        manager.LoadIndicator(names[qsizetype(i)], panes[i]);
    const double full = Median([&] {
        manager.SetKLineData(Code, bars, 2);
        for (kline::TSubGraphic& pane : panes)
            manager.CalcIndicator(Code, pane);
    });
    const double trade = Median([&] {
        ++bars.back().Volume;
        manager.UpdateKLineData(Code, bars);
        for (kline::TSubGraphic& pane : panes)
            manager.CalcIndicator(Code, pane);
    });
    std::printf("%-12s full %8.0f us   trade %7.0f us   ratio %.3f\n", title, full, trade, trade / full);
}

}  // namespace

int main() {
    platform::SetAppFolder(QStringLiteral(DEPLOY_FOLDER));
    foundation::LoadKconstTexts();
    foundation::TZBManager catalogue(QStringLiteral("klinezbnewver.xml"));
    Compare("six panes", catalogue, QStringLiteral("BOLL 成交量 MACD KDJ RSI DMI").split(u' '));
    for (QDomElement group = catalogue.GetRoot().firstChildElement(); !group.isNull();
         group = group.nextSiblingElement())
        for (QDomElement entry = group.firstChildElement(); !entry.isNull();
             entry = entry.nextSiblingElement()) {
            const QString name = entry.attribute(QStringLiteral("Name"));
            Compare(qPrintable(name), catalogue, {name});
        }
}
