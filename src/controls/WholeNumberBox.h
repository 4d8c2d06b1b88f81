#pragma once

#include <QSpinBox>

#include "foundation/TypedNumber.h"

namespace controls {

/// A whole number of the settings, typed or pasted as in a TNumberLine. The plain box drops what is none,
/// which makes 35 of "3.5"; here such a text stands until the user leaves it, and then gives way to the last
/// number.
class TWholeNumberBox : public QSpinBox {
public:
    using QSpinBox::QSpinBox;

protected:
    QValidator::State validate(QString& text, int& position) const override {
        const QString number = foundation::PlainNumber(text);
        if (number.isEmpty() || number.contains(u'.')) return QValidator::Intermediate;
        if (number != text) position = int((text = number).size());
        return QSpinBox::validate(text, position);
    }
};

}  // namespace controls
