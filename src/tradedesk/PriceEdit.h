#pragma once

#include <QLineEdit>

class QToolButton;

namespace tradedesk {

/// A price as an order will carry it, letter for letter. With a step, the arrow keys, the wheel and two small
/// buttons raise and lower it; the wheel only while the box has the focus.
class TPriceEdit : public QLineEdit {
    Q_OBJECT
public:
    /// In the last of so many decimals; 0: no stepping.
    explicit TPriceEdit(int stepDecimals, QWidget* parent = nullptr);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void Step(int steps);

    const int decimals_;
    QToolButton *up_ = nullptr, *down_ = nullptr;
    int turned_ = 0;
};

}  // namespace tradedesk
