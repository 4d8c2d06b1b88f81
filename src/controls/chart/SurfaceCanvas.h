#pragma once

#include "controls/chart/Crosshair.h"
#include "controls/chart/LayeredCanvas.h"
#include "controls/chart/SurfaceInput.h"

#include <optional>

namespace controls {

/// The control of a chart: passes mouse and keys to its input and repaints as much as they changed.
/// Crosshair, hovered places, drags and tools stand on the screen layer.
class TSurfaceCanvas : public TLayeredCanvas {
public:
    explicit TSurfaceCanvas(QWidget* parent = nullptr);

    /// Shows what operations of the chart changed. After setting its fields call `RequestRepaint`.
    void Redraw();
    /// False: the chart has no use for it.
    bool TakeKey(int key, Qt::KeyboardModifiers modifiers = {});

protected:
    /// Of the chart that the control shows; it names the surface.
    virtual TSurfaceInput& Input() = 0;
    /// Nothing: it isn't shown.
    virtual std::optional<TCrosshair> LayoutCrosshair() { return std::nullopt; }
    /// All that `PaintScreen` covers, after a new layout of it. Charts that draw more there extend both.
    virtual QRegion LayoutScreen();
    void PaintScreen(TXGraphic& graphic) override;

    bool event(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    TPointer PointerOf(const QMouseEvent& event) const;

    std::optional<TCrosshair> crosshair_;
    QRegion screenArea_;  // covered by the last layout
    bool isSecond_ = false;
};

}  // namespace controls
