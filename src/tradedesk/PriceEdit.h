#pragma once

#include "controls/StepEdit.h"

namespace tradedesk {

/// A field for the price of an order, which is sent as it is written here.
class TPriceEdit : public controls::TStepEdit {
    Q_OBJECT
public:
    /// `stepDecimals`: a step changes the last of so many decimals; 0: no steps.
    explicit TPriceEdit(int stepDecimals, QWidget* parent = nullptr);

    void StepBy(int steps) override;

private:
    const int decimals_;
};

}  // namespace tradedesk
