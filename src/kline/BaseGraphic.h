#pragma once

#include "controls/chart/SurfaceCanvas.h"
#include "kline/ChartInput.h"

namespace kline {

/// The K-line chart control. Its page fills `Chart` with panes and settings, and provides the bars
/// (`Chart.Host`).
class TXBaseGaphic : public controls::TSurfaceCanvas {
public:
    explicit TXBaseGaphic(QWidget* parent = nullptr);

    TChart Chart;

protected:
    void PaintBuffer(controls::TXGraphic& graphic) override;
    std::optional<controls::TCrosshair> LayoutCrosshair() override;
    QRegion LayoutScreen() override;
    void PaintScreen(controls::TXGraphic& graphic) override;
    controls::TSurfaceInput& Input() override { return input_; }
    bool IsLoading() const override { return Chart.IsLoading; }

private:
    TChartInput input_{Chart};
};

}  // namespace kline
