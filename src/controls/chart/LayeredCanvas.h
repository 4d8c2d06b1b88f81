#pragma once

#include <QImage>
#include <QTimer>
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
    /// Whether the data of the next picture are still to come. For a moment, the buffer keeps the present one
    /// then: when the user steps from code to code, an empty picture in between would flicker.
    virtual bool IsLoading() const { return false; }
    /// Repaints the screen layer in this area, over a copy of the buffer.
    void UpdateScreen(const QRegion& area) { update(area); }
    /// Draws this part of the buffer moved by one pixel, like a pressed button.
    void PaintPressed(TXGraphic& graphic, const QRectF& area) const;

    void paintEvent(QPaintEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    /// Whether the buffer still keeps its picture, although another one is wanted.
    bool IsHeld();

    QImage buffer_;
    bool rebuildPending_ = true;
    QTimer hold_;
    bool isHeldEnough_ = false;  // since the data were requested
};

}  // namespace controls
