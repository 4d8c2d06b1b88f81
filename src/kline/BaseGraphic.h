#pragma once

#include "controls/chart/Crosshair.h"
#include "controls/chart/LayeredCanvas.h"
#include "kline/ChartInput.h"

#include <optional>

namespace kline {

/// The K-line chart control. Its page fills `Chart` with panes and settings and answers its questions
/// (`Chart.Host`).
class TXBaseGaphic : public controls::TLayeredCanvas {
public:
    explicit TXBaseGaphic(QWidget* parent = nullptr);

    TChart Chart;

    /// Shows what operations of `Chart` changed. After setting its fields call `RequestRepaint`.
    void Redraw();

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
    void LayoutScreen();
    QRegion ScreenArea() const;

    TChartInput input_{Chart};
    std::optional<controls::TCrosshair> crosshair_;
    std::optional<double> splitterY_;  // to which a border between two panes is being dragged
    bool doubleClicked_ = false;
};

}  // namespace kline
