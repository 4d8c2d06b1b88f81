#pragma once

#include <QPointF>
#include <QString>

namespace intraday {

/// Recognises gestures of the right mouse button: up to three strokes up, down, left or right. Of longer
/// ones, the last three strokes count.
class TMouseGesture {
public:
    void Start(const QPointF& at) {
        from_ = at;
        strokes_.clear();
    }
    void Move(const QPointF& at);
    /// Whether the mouse has moved far enough for a stroke.
    static bool IsStroke(const QPointF& way) { return QPointF::dotProduct(way, way) > 64; }
    /// The number of the gesture, 1 to 20; 0 for an unknown one.
    int Finish() const;

    static constexpr int Left = 3, Right = 4;

private:
    QPointF from_;
    QString strokes_;
};

}  // namespace intraday
