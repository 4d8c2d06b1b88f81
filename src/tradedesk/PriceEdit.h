#pragma once

#include "controls/StepEdit.h"

namespace tradedesk {

/// A price as an order will carry it, letter for letter.
class TPriceEdit : public controls::TStepEdit {
    Q_OBJECT
public:
    /// In the last of so many decimals; 0: no stepping.
    explicit TPriceEdit(int stepDecimals, QWidget* parent = nullptr);

    void StepBy(int steps) override;

private:
    const int decimals_;
};

}  // namespace tradedesk
