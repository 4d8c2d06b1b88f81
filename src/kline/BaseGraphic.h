#pragma once

#include "controls/chart/LayeredCanvas.h"
#include "kline/ChartInput.h"
#include "kline/Crosshair.h"

namespace kline {

/// The K-line chart control. Its page fills `Chart` with panes and settings, answers its questions
/// (`Chart.Host`) and calls `RequestRepaint` after it changed something.
class TXBaseGaphic : public controls::TLayeredCanvas {
public:
    explicit TXBaseGaphic(QWidget* parent = nullptr);

    TChart Chart;
    TChartInput Input{Chart};

protected:
    void PaintBuffer(controls::TXGraphic& graphic) override;
    void PaintScreen(controls::TXGraphic& graphic) override;

    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;

private:
    /// Repaints what the last event made out of date.
    void ShowChanges();
    QRegion ScreenArea() const;

    std::optional<TCrosshair> crosshair_;  // as painted
    std::optional<double> splitterY_;
    bool doubleClicked_ = false;
};

}  // namespace kline
