#pragma once

#include <QImage>
#include <QWidget>

namespace controls {

class TXGraphic;

/// A control that draws on two layers: a buffer that is drawn anew only on request, and a screen layer
/// (crosshair, rubber bands) over a copy of it on every paint.
class TLayeredCanvas : public QWidget {
public:
    explicit TLayeredCanvas(QWidget* parent = nullptr);

    /// The next paint draws the buffer anew, however often this was asked for until then; `now` paints at
    /// once.
    void RequestRepaint(bool now = false);

protected:
    /// Everything that stays; the old picture is gone.
    virtual void PaintBuffer(TXGraphic& graphic) = 0;
    virtual void PaintScreen(TXGraphic& graphic) = 0;
    /// Repaints the screen layer there and copies the buffer under it.
    void UpdateScreen(const QRegion& area) { update(area); }
    /// What the buffer has there, pushed in by a pixel.
    void PaintPressed(TXGraphic& graphic, const QRectF& area) const;

    void paintEvent(QPaintEvent* event) override;

private:
    QImage buffer_;
    bool rebuildPending_ = true;
};

}  // namespace controls
