#pragma once

#include "controls/NumberLine.h"

class QToolButton;

namespace controls {

/// A field for a number that the arrow keys and the wheel step up and down. With `AddArrows`, small arrow
/// buttons at its right edge do so, too.
class TStepEdit : public TNumberLine {
    Q_OBJECT
public:
    using TNumberLine::TNumberLine;

    virtual void StepBy(int steps) = 0;

protected:
    void AddArrows();
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    QToolButton *up_ = nullptr, *down_ = nullptr;
};

}  // namespace controls
