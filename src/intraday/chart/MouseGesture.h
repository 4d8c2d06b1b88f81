#pragma once

#include <QPointF>
#include <QString>

namespace intraday {

/// Recognises what the right button draws: up to three strokes up, down, left or right, the last ones
/// counting.
class TMouseGesture {
public:
    void Start(const QPointF& at) {
        from_ = at;
        strokes_.clear();
    }
    void Move(const QPointF& at);
    /// Shorter ones come from a shaky hand.
    static bool IsStroke(const QPointF& way) { return QPointF::dotProduct(way, way) > 64; }
    /// 1 to 20; 0 for none that has a meaning.
    int Finish() const;

    static constexpr int Left = 3, Right = 4;

private:
    QPointF from_;
    QString strokes_;
};

}  // namespace intraday
