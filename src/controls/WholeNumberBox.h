#pragma once

#include <QSpinBox>

namespace controls {

/// A whole number. The plain box drops a typed point, which makes 35 of "3.5"; here such a text stands until
/// the user leaves it, and then gives way to the last whole number.
class TWholeNumberBox : public QSpinBox {
public:
    using QSpinBox::QSpinBox;

protected:
    QValidator::State validate(QString& text, int& position) const override {
        return text.contains(u'.') ? QValidator::Intermediate : QSpinBox::validate(text, position);
    }
};

}  // namespace controls
