#pragma once

#include <QImage>
#include <QWidget>

namespace controls {

class TXGraphic;

/// A control with two layers: a buffer that is redrawn only on request, and a screen layer (crosshair, rubber
/// bands) that every paint event draws over a copy of the buffer.
class TLayeredCanvas : public QWidget {
public:
    explicit TLayeredCanvas(QWidget* parent = nullptr);

    /// Has the next paint event redraw the buffer, once for all requests until then. With `now`, paints at
    /// once.
    void RequestRepaint(bool now = false);

protected:
    /// Draws the whole buffer: everything but the screen layer.
    virtual void PaintBuffer(TXGraphic& graphic) = 0;
    virtual void PaintScreen(TXGraphic& graphic) = 0;
    /// Repaints the screen layer in this area, over a copy of the buffer.
    void UpdateScreen(const QRegion& area) { update(area); }
    /// Draws this part of the buffer moved by one pixel, like a pressed button.
    void PaintPressed(TXGraphic& graphic, const QRectF& area) const;

    void paintEvent(QPaintEvent* event) override;

private:
    QImage buffer_;
    bool rebuildPending_ = true;
};

}  // namespace controls
