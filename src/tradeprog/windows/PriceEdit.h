#pragma once

#include <QLineEdit>

class QToolButton;

namespace tradeprog {

/// Where a price or a quantity is typed: digits, stepped by its arrows and the wheel. What is no number above
/// 0 becomes "0" when the user leaves, not while typing.
class TNumberEdit : public QLineEdit {
    Q_OBJECT
public:
    explicit TNumberEdit(bool withPoint, QWidget* parent = nullptr);

    void SetStep(double step) { step_ = step; }
    void StepBy(int steps);

Q_SIGNALS:
    /// By the user: typed, stepped, or set by a key.
    void Edited();
    void Entered();

protected:
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    QToolButton *up_, *down_;
    double step_ = 1;
    int turn_ = 0;
};

}  // namespace tradeprog
