#pragma once

#include "foundation/Times.h"
#include "kline/ChartInput.h"

#include <gtest/gtest.h>

namespace kline {

/// A chart of 500 x 400 pixels: candles and an average in the main pane, and a line in the pane below. The
/// fixture also plays the page that the chart asks for older bars.
class ChartFixture : public testing::Test, public IChartHost {
protected:
    ChartFixture() {
        Chart.Host = this;
        Chart.CodeText = QStringLiteral("cu03");
        Chart.ShowValueAxis = false;
        Chart.HeaderHeight = 0;
        Chart.RightGap = 2;
        Chart.BarCount = 50;
        Chart.Active = true;
        Fill(200);
    }

    /// Creates bars with the closing prices 100, 101 and so on from the oldest one. Each rises by 1 and is 4
    /// high.
    void Fill(int count) {
        Bars.clear();
        auto kLine = std::make_unique<controls::TKLineSeries>();
        auto average = std::make_unique<controls::TLineSeries>();
        auto line = std::make_unique<controls::TLineSeries>();
        for (int i = 0; i < count; ++i) {
            const int close = 100 + i;
            Bars.push_back({.Time = FirstTime + quint32(i) * 60,
                            .Open = close - 1,
                            .High = close + 1,
                            .Low = close - 3,
                            .Close = close,
                            .Volume = 10});
            kLine->AddBar({close - 1.0, close + 1.0, close - 3.0, double(close)});
            average->AddValue(close - 10);
            line->AddValue(i % 7);
        }
        Chart.Panes.clear();
        AddPane(75).Series.push_back(std::move(kLine));
        Chart.Panes[0]->Series.push_back(std::move(average));
        AddPane(25).Series.push_back(std::move(line));
        Layout();
    }
    TSubGraphic& AddPane(double share) {
        Chart.Panes.push_back(std::make_unique<TSubGraphic>());
        Chart.Panes.back()->HeightPercent = share;
        return *Chart.Panes.back();
    }
    void Layout() { Chart.Layout(QSizeF(501, 400)); }

    TChartBars GetBars(bool) const override { return {Bars, 0, 0}; }
    int RequestMoreBars(int count) override {
        Requested = count;
        return std::min(count, Available);
    }
    void ProjectedBarChanged() override { ++ProjectedChanges; }

    static constexpr quint32 FirstTime = 3918585600;  // 2024-03-05 00:00
    std::vector<datacenter::TKLineBar> Bars;
    int Available = 0;  // older bars that the page could load
    int Requested = 0;
    int ProjectedChanges = 0;
    TChart Chart;
    TChartInput Input{Chart};
};

}  // namespace kline
