#pragma once

#include <optional>

#include "controls/StepEdit.h"

namespace tradedesk {

/// A field for a price or, without decimals, for whole points. Functions are named as in Qt's spin boxes.
class TNumberBox : public controls::TStepEdit {
    Q_OBJECT
public:
    explicit TNumberBox(int decimals, QWidget* parent = nullptr);

    void setRange(double least, double most);
    void setSingleStep(double step) { step_ = step; }
    void setValue(double value);
    /// 0 if the text is no number in the range. Windows call `CheckNumbers` first.
    double value() const { return Read().value_or(0); }
    /// The value without trailing zeros, as order windows write prices.
    QString GetText() const;
    void StepBy(int steps) override;

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    friend bool CheckNumbers(const QWidget& window);
    std::optional<double> Read() const;

    const int decimals_;
    double least_, most_, step_;
};

/// Checks the visible and enabled number boxes of a window. If one holds no number that it accepts, tells the
/// user, moves the focus there and returns false.
bool CheckNumbers(const QWidget& window);

}  // namespace tradedesk
