#pragma once

#include <QDoubleSpinBox>

namespace tradedesk {

/// A price, or whole points, typed or stepped by the arrow keys. The wheel changes it only while it has the
/// focus.
class TNumberBox : public QDoubleSpinBox {
    Q_OBJECT
public:
    explicit TNumberBox(int decimals, QWidget* parent = nullptr);

    using QDoubleSpinBox::lineEdit;  // for controls/PutText

    /// Without trailing zeros, as order windows write prices.
    QString textFromValue(double value) const override;

protected:
    void wheelEvent(QWheelEvent* event) override;
};

}  // namespace tradedesk
