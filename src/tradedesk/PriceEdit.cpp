#include "tradedesk/PriceEdit.h"

#include <QKeyEvent>

#include <algorithm>
#include <cmath>

#include "controls/PutText.h"

namespace tradedesk {

void TPriceEdit::StepBy(int steps) {
    bool isNumber = false;
    const double price = text().toDouble(&isNumber);
    if (!isNumber) return;
    // What has more decimals keeps them.
    const int decimals = std::max(decimals_, int(text().section(u'.', 1).size()));
    controls::PutText(
        *this, QString::number(std::max(price + steps * std::pow(10.0, -decimals_), 0.0), 'f', decimals));
}

void TPriceEdit::keyPressEvent(QKeyEvent* event) {
    if (!HasSteps() || (event->key() != Qt::Key_Up && event->key() != Qt::Key_Down))
        return QLineEdit::keyPressEvent(event);
    StepBy(event->key() == Qt::Key_Up ? 1 : -1);
}

}  // namespace tradedesk
