#include "tradedesk/NumberBox.h"

#include <QWheelEvent>

#include "trading/auto/AutoPrices.h"

namespace tradedesk {

namespace {
constexpr double LargestPrice = 99999999, LargestOffset = 100000;
}

TNumberBox::TNumberBox(int decimals, QWidget* parent) : QDoubleSpinBox(parent) {
    setLocale(QLocale::c());
    setFocusPolicy(Qt::StrongFocus);
    setButtonSymbols(NoButtons);
    setDecimals(decimals);
    setSingleStep(decimals > 0 ? 0.1 : 1);
    setRange(decimals > 0 ? 0 : -LargestOffset, decimals > 0 ? LargestPrice : LargestOffset);
}

QString TNumberBox::textFromValue(double value) const {
    return trading::ShortPriceText(trading::ToUnits(value));
}

void TNumberBox::wheelEvent(QWheelEvent* event) {
    if (!hasFocus()) return event->ignore();
    QDoubleSpinBox::wheelEvent(event);
}

}  // namespace tradedesk
