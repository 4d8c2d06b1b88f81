#include "tradedesk/AmountBox.h"

#include <QComboBox>
#include <QFocusEvent>

#include <utility>

#include "controls/NumberLine.h"

namespace tradedesk {

namespace {

/// Whoever clicks into a quantity that he hasn't typed means another one: a 5 behind the usual 1 would be 15.
class TAmountLine : public controls::TNumberLine {
protected:
    void focusInEvent(QFocusEvent* event) override {
        isReached_ = event->reason() == Qt::MouseFocusReason;
        TNumberLine::focusInEvent(event);
    }
    void mouseReleaseEvent(QMouseEvent* event) override {
        TNumberLine::mouseReleaseEvent(event);
        if (std::exchange(isReached_, false) && !isModified() && !hasSelectedText()) selectAll();
    }

private:
    bool isReached_ = false;  // by the click that is under way
};

}  // namespace

QComboBox* MakeAmountBox() {
    auto* box = new QComboBox;
    for (int amount = 1; amount <= 10; ++amount)
        box->addItem(QString::number(amount));
    for (const int amount : {15, 20, 25, 30, 50, 100})
        box->addItem(QString::number(amount));
    box->setLineEdit(new TAmountLine);
    box->setInsertPolicy(QComboBox::NoInsert);
    box->setCurrentIndex(-1);
    // What is typed after a choice takes its place. A number typed in full counts as chosen when he leaves.
    QObject::connect(box, &QComboBox::activated, box->lineEdit(), [box] {
        if (box->hasFocus()) box->lineEdit()->selectAll();
    });
    return box;
}

}  // namespace tradedesk
