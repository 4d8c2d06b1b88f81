#include "tradedesk/AmountBox.h"

#include <QComboBox>

#include "controls/NumberLine.h"

namespace tradedesk {

QComboBox* MakeAmountBox() {
    auto* box = new QComboBox;
    for (int amount = 1; amount <= 10; ++amount)
        box->addItem(QString::number(amount));
    for (const int amount : {15, 20, 25, 30, 50, 100})
        box->addItem(QString::number(amount));
    box->setLineEdit(new controls::TNumberLine);
    box->setInsertPolicy(QComboBox::NoInsert);
    box->setCurrentIndex(-1);
    // Selects a chosen number, so that typing replaces it. Without the focus, `activated` only means that the
    // user has left the box after typing one of its numbers.
    QObject::connect(box, &QComboBox::activated, box->lineEdit(), [box] {
        if (box->hasFocus()) box->lineEdit()->selectAll();
    });
    return box;
}

}  // namespace tradedesk
