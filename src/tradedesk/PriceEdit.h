#pragma once

#include "controls/StepEdit.h"

namespace tradedesk {

/// A price as an order will carry it, letter for letter, stepped by the arrow keys too.
class TPriceEdit : public controls::TStepEdit {
    Q_OBJECT
public:
    /// In the last of so many decimals; 0: no stepping.
    explicit TPriceEdit(int stepDecimals, QWidget* parent = nullptr)
        : TStepEdit(QStringLiteral("0"), stepDecimals > 0, parent), decimals_(stepDecimals) {}

    void StepBy(int steps) override;

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    const int decimals_;
};

}  // namespace tradedesk
