#include "intraday/chart/MouseGesture.h"

#include <QStringList>

#include <cmath>

namespace intraday {

void TMouseGesture::Move(const QPointF& at) {
    const QPointF way = at - from_;
    const double x = std::abs(way.x()), y = std::abs(way.y());
    if (!IsStroke(way) || x == y) return;  // too short or exactly diagonal
    const QChar stroke = x > y ? (way.x() > 0 ? u'R' : u'L') : (way.y() > 0 ? u'D' : u'U');
    from_ = at;
    if (strokes_.endsWith(stroke)) return;
    strokes_ = (strokes_ + stroke).right(3);
}

int TMouseGesture::Finish() const {
    static const QStringList gestures =
        QStringLiteral("U D L R UD DU LR RL UL UR DL DR LRL RLR LU LD RU RD UDU DUD").split(u' ');
    return int(gestures.indexOf(strokes_)) + 1;
}

}  // namespace intraday
