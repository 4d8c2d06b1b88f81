#pragma once

#include "datacenter/QuoteCode.h"
#include "kline/BaseGraphic.h"

#include <vector>

/// A K-line chart over bars of the stand-in exchange, with a pane for every kind of series.
class TSampleChart : public kline::TXBaseGaphic, public kline::IChartHost {
public:
    explicit TSampleChart(QWidget* parent = nullptr);

    /// Bars of so many trading days, the newest `limit` of them.
    void ShowBars(const datacenter::TQuoteCode& code, datacenter::EPeriodKind kind, int days,
                  int limit = 40000);
    /// The main pane alone, with the candles and one average.
    void ShowPriceOnly();
    /// The averages of the trading-system indicator under the candles.
    void ShowSignals();
    /// One object of every kind of drawing tool.
    void ShowDrawings(bool on);
    /// Another code laid over every pane.
    void Compare(bool on);

    kline::TChartBars GetBars(bool compared) const override;
    int RequestMoreBars(int) override { return 0; }
    void ProjectedBarChanged() override {}

private:
    using TPanes = std::vector<std::unique_ptr<kline::TSubGraphic>>;
    static TPanes MakePanes(const kline::TChartBars& bars);

    std::vector<datacenter::TKLineBar> bars_;
    std::vector<datacenter::TKLineBar> compared_;
    int decimals_ = 0;
};
