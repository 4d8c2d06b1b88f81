#include "tradedesk/ChoiceBox.h"

#include <QLineEdit>
#include <QWheelEvent>

namespace tradedesk {

TChoiceBox::TChoiceBox(QWidget* parent) : QComboBox(parent) {
    setFocusPolicy(Qt::StrongFocus);
}

void TChoiceBox::wheelEvent(QWheelEvent* event) {
    if (!hasFocus()) return event->ignore();
    QComboBox::wheelEvent(event);
}

TChoiceBox* MakeAmountBox() {
    auto* box = new TChoiceBox;
    for (int amount = 1; amount <= 10; ++amount)
        box->addItem(QString::number(amount));
    for (const int amount : {15, 20, 25, 30, 50, 100})
        box->addItem(QString::number(amount));
    box->setEditable(true);
    box->setInsertPolicy(QComboBox::NoInsert);
    box->setCurrentIndex(-1);
    // What is typed after a choice takes its place. A number typed in full counts as chosen when he leaves.
    QObject::connect(box, &QComboBox::activated, box->lineEdit(), [box] {
        if (box->hasFocus()) box->lineEdit()->selectAll();
    });
    return box;
}

}  // namespace tradedesk
