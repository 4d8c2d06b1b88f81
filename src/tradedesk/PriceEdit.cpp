#include "tradedesk/PriceEdit.h"

#include <algorithm>
#include <cmath>

#include "controls/InputText.h"

namespace tradedesk {

TPriceEdit::TPriceEdit(int stepDecimals, QWidget* parent)
    : TStepEdit(QStringLiteral("0"), parent), decimals_(stepDecimals) {
    if (decimals_ > 0) AddArrows();
}

void TPriceEdit::StepBy(int steps) {
    bool isNumber = false;
    const double price = text().toDouble(&isNumber);
    if (!isNumber || decimals_ == 0) return;
    // A price with more decimals keeps them.
    const int decimals = std::max(decimals_, int(text().section(u'.', 1).size()));
    controls::SetInputText(
        *this, QString::number(std::max(price + steps * std::pow(10.0, -decimals_), 0.0), 'f', decimals));
}

}  // namespace tradedesk
