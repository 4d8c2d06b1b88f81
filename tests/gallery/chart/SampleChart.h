#pragma once

#include "datacenter/QuoteCode.h"
#include "kline/BaseGraphic.h"

#include <vector>

/// A K-line chart with bars of the stand-in exchange, and a pane for every kind of series.
class TSampleChart : public kline::TXBaseGaphic, public kline::IChartHost {
public:
    explicit TSampleChart(QWidget* parent = nullptr);

    /// Shows the bars of the last `days` trading days, at most the newest `limit`.
    void ShowBars(const datacenter::TQuoteCode& code, datacenter::EPeriodKind kind, int days,
                  int limit = 40000);
    /// Shows only the main pane, with the candles and an average.
    void ShowPriceOnly();
    /// Shows the averages of the trading system under the candles.
    void ShowSignals();
    /// Shows an object of every drawing tool.
    void ShowDrawings(bool on);
    /// Shows another code in every pane.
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
