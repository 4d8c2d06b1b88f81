#pragma once

#include <optional>

#include "controls/StepEdit.h"

namespace tradedesk {

/// A price, or whole points. Its operations have the names that those of Qt's boxes have.
class TNumberBox : public controls::TStepEdit {
    Q_OBJECT
public:
    explicit TNumberBox(int decimals, QWidget* parent = nullptr);

    void setRange(double least, double most);
    void setValue(double value);
    /// 0 for a text that is no number in the range: windows ask `CheckNumbers` first.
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
    double least_, most_;
};

/// False when a box that counts in the window holds something else than a number that it can take. The user
/// is told, and led there.
bool CheckNumbers(const QWidget& window);

}  // namespace tradedesk
