#pragma once

#include <QComboBox>

namespace tradedesk {

/// A list of an order window. The wheel changes it only while it has the focus, which it gets by click and
/// Tab: turned over another field's neighbour, it must not change the order unseen.
class TChoiceBox : public QComboBox {
    Q_OBJECT
public:
    explicit TChoiceBox(QWidget* parent = nullptr);

protected:
    void wheelEvent(QWheelEvent* event) override;
};

/// The quantities that order windows offer, beside what the user types: 1 to 10, 15 ... 100. None is chosen.
TChoiceBox* MakeAmountBox();

}  // namespace tradedesk
