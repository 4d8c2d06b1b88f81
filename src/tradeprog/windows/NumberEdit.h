#pragma once

#include "controls/StepEdit.h"

namespace tradeprog {

/// Where a price or a quantity is typed. Nothing, and a number that isn't above 0, becomes "0" when the user
/// leaves, not while typing.
class TNumberEdit : public controls::TStepEdit {
    Q_OBJECT
public:
    explicit TNumberEdit(QWidget* parent = nullptr);

    void SetStep(double step) { step_ = step; }
    void StepBy(int steps) override;

Q_SIGNALS:
    /// By the user: typed, stepped, or set by a key.
    void Edited();
    void Entered();

protected:
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    double step_ = 1;
};

}  // namespace tradeprog
