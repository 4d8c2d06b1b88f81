#include "tradedesk/AmountBox.h"

#include <QComboBox>
#include <QKeyEvent>

#include "controls/NumberLine.h"
#include "trading/OrderTexts.h"

namespace tradedesk {

namespace {

/// The arrow keys choose the next larger or smaller number of the list. By itself, the box would go on from
/// the number chosen last, also if another one was typed since.
class TAmountBox : public QComboBox {
protected:
    void keyPressEvent(QKeyEvent* event) override {
        const bool isUp = event->key() == Qt::Key_Up;
        if (event->modifiers() & Qt::AltModifier || (!isUp && event->key() != Qt::Key_Down))
            return QComboBox::keyPressEvent(event);
        const int least = currentText().toInt() + (isUp ? 0 : 1);
        int item = 0;
        while (item < count() && itemText(item).toInt() < least)
            ++item;
        if (isUp) --item;
        if (item < 0 || item == count()) return;
        setCurrentIndex(item);
        lineEdit()->selectAll();
    }
};

}  // namespace

QString LotsText(const QString& cell) {
    const std::optional<int> lots = trading::ReadLots(cell);
    return lots ? QString::number(*lots) : cell;
}

QComboBox* MakeAmountBox() {
    auto* box = new TAmountBox;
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
