#pragma once

#include "controls/StepEdit.h"

namespace tradeprog {

/// A field for a price or a quantity. When the user leaves it, an empty text or a number that isn't above 0
/// becomes "0".
class TNumberEdit : public controls::TStepEdit {
    Q_OBJECT
public:
    explicit TNumberEdit(QWidget* parent = nullptr);

    void SetStep(double step) { step_ = step; }
    void StepBy(int steps) override;

Q_SIGNALS:
    /// The user has typed in the field, or changed the number by a step.
    void Edited();
    void Entered();

protected:
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    double step_ = 1;
};

}  // namespace tradeprog
