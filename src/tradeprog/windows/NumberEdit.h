#pragma once

#include <functional>

#include "controls/StepEdit.h"

namespace tradeprog {

/// A field for a price or a quantity. When the user leaves it, an empty text or a number that isn't above 0
/// becomes "0".
class TNumberEdit : public controls::TStepEdit {
    Q_OBJECT
public:
    explicit TNumberEdit(QWidget* parent = nullptr);

    /// How far the wheel and the arrow buttons change the number; by 1 if not set.
    std::function<double()> GetStep;
    void StepBy(int steps) override;

Q_SIGNALS:
    /// The user has typed in the field, or changed the number by a step.
    void Edited();
    void Entered();

protected:
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
};

}  // namespace tradeprog
