// Measures the intraday chart at 1920 x 1080 for a market with 574 minutes a day: a whole day from the
// server's answer to the painted chart, a live trade, and a new minute.

#include "datacenter/LiveRecords.h"
#include "datacenter/MarketData.h"
#include "datacenter/MinuteDay.h"
#include "intraday/chart/DailyChart.h"
#include "intraday/chart/SlotGraphic.h"
#include "intraday/ChartTexts.h"
#include "platform/Paths.h"
#include "standin/MarketBook.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QTemporaryDir>

#include <algorithm>
#include <cstdio>

using namespace intraday;
using datacenter::EServerKind;
using foundation::TSec1900;

namespace {

constexpr TSec1900 Day = 3918585600;  // 2024-03-05
constexpr TSec1900 Evening = Day + 23 * 3600 + 30 * 60;

/// Returns the median time of many runs, in microseconds.
double Median(const std::function<void()>& run) {
    std::vector<double> times;
    for (int i = 0; i < 200; ++i) {
        QElapsedTimer timer;
        timer.start();
        run();
        times.push_back(double(timer.nsecsElapsed()) / 1000);
    }
    std::nth_element(times.begin(), times.begin() + 100, times.end());
    return times[100];
}

std::unique_ptr<TDailySubGraphic> Pane(daily::EText caption, double share,
                                       std::initializer_list<ELine> lines) {
    auto pane = std::make_unique<TDailySubGraphic>();
    pane->Caption = Text(caption);
    pane->ClassifyByCaption();
    pane->Visible = true;
    pane->HeightPercent = share;
    for (const ELine line : lines)
        pane->Series.push_back(
            CreateSeries(LineName(line), controls::ESeriesKind::Line, controls::ESeriesKind::Line, {}));
    return pane;
}

}  // namespace

int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("TZ", "CST-8");
    const QApplication application(argc, argv);
    const QTemporaryDir folder;
    platform::SetAppFolder(folder.path());
    TSec1900 now = Evening;
    foundation::SetPcClock([&now] { return now; });

    const standin::TMarketBook book;
    datacenter::TMarketData market;
    datacenter::TMarketServices& services = market.Services();
    services.Markets.SetDocument(book.MarketListFile());
    services.Tables.SetTable(EServerKind::Futures, book.CodeTableFile(EServerKind::Futures));
    const datacenter::TQuoteCode code{3, QStringLiteral("cj05")};
    const standin::TMarketFormula& formula = *book.Find(code);

    TGraphicOf<TDailyChart> graphic;
    graphic.resize(1920, 1080);
    TDailyChart& chart = graphic.Chart;
    std::vector<std::unique_ptr<TDailySubGraphic>> panes;
    panes.push_back(Pane(daily::PricePane, 70, {ELine::Last, ELine::Average, ELine::SmoothAverage}));
    panes.push_back(Pane(daily::MacdPane, 30, {ELine::Diff, ELine::Dea, ELine::Macd}));
    for (const auto& pane : panes)
        chart.Panes.push_back(pane.get());
    panes[0]->RefPrice = formula.Quote(Evening).PrevSettlement;
    datacenter::TProductTradeTime times;
    services.Codes.GetProductTradeTime(code, times);
    chart.Sessions = datacenter::TSessionAxis(times).Sessions();

    datacenter::TMinuteDay day;
    std::vector<datacenter::TMinuteRecord> minutes;  // as the server sends them
    const auto update = [&](int from) {
        chart.Main.Minutes.LoadMinuteStream(day.Minutes(), chart.DayStarts, from);
        for (const auto& pane : panes)
            pane->Lines.Update(pane->Series, chart.Main.Minutes.Records(), from);
    };
    const std::vector<datacenter::TMinuteRecord> answer = formula.Minutes(Day, Evening);
    const auto load = [&] {
        minutes = answer;
        day = datacenter::TMinuteDay(times, minutes, now);
        update(0);
    };
    const auto trade = [&](int seconds) {
        now += TSec1900(seconds);
        if (datacenter::WriteMinute(minutes, formula.Quote(now)) != datacenter::EMinuteChange::None)
            update(day.Take(minutes.back()));
    };
    const double loaded = Median(load);
    const double traded = Median([&] {
        if (now > Evening + 1200) {
            now = Evening;
            load();
        }
        trade(10);
    });
    now = Evening;
    load();
    int newMinutes = 0;
    const double minute = Median([&] {
        if (++newMinutes % 25 == 0) {
            now = Evening;
            load();
        }
        trade(60);
    });
    const double painted = Median([&] {
        graphic.RequestRepaint();
        graphic.grab();
    });
    std::printf("a day of %d minutes, answer to lines  %8.1f us\n", chart.ValueCount(), loaded);
    std::printf("one live trade                         %8.1f us   1/%.0f of a day\n", traded,
                loaded / traded);
    std::printf("one new minute                         %8.1f us   1/%.0f of a day\n", minute,
                loaded / minute);
    std::printf("a new picture                          %8.1f us\n", painted);
    foundation::SetPcClock({});
    return 0;
}
