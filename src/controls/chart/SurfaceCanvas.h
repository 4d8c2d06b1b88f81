#pragma once

#include "controls/chart/Crosshair.h"
#include "controls/chart/LayeredCanvas.h"
#include "controls/chart/SurfaceInput.h"

#include <optional>

namespace controls {

/// The control of a chart. It passes mouse and keys to the chart's input, and repaints what they have
/// changed. The screen layer has the crosshair, hovered places, drags and tools.
class TSurfaceCanvas : public TLayeredCanvas {
public:
    explicit TSurfaceCanvas(QWidget* parent = nullptr);

    /// Repaints what operations of the chart have changed. After setting its fields directly, call
    /// `RequestRepaint`.
    void Redraw();
    /// False if the chart doesn't use the key.
    bool TakeKey(int key, Qt::KeyboardModifiers modifiers = {});

protected:
    /// The input of the chart, through which its surface is reached as well.
    virtual TSurfaceInput& Input() = 0;
    /// Returns the crosshair with its layout; nullopt if it isn't shown.
    virtual std::optional<TCrosshair> LayoutCrosshair() { return std::nullopt; }
    /// Lays out the screen layer and returns everything that `PaintScreen` covers. Charts that draw more
    /// there override both.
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
    QRegion screenArea_;  // result of the last `LayoutScreen`
    bool isSecond_ = false;
};

}  // namespace controls
