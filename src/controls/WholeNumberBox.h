#pragma once

#include <QSpinBox>

#include "controls/NumberLine.h"

namespace controls {

/// A field for a whole number in the settings, with the input rules of `TNumberLine`. If the user leaves it
/// with another text, the previous number returns.
class TWholeNumberBox : public QSpinBox {
public:
    explicit TWholeNumberBox(QWidget* parent = nullptr) : QSpinBox(parent) {
        setLineEdit(new TNumberLine);
        connect(this, &QSpinBox::editingFinished, this, [this] { found_ = value(); });
    }

protected:
    void focusInEvent(QFocusEvent* event) override {
        found_ = value();
        QSpinBox::focusInEvent(event);
    }
    QValidator::State validate(QString& text, int& position) const override {
        bool isWhole = false;
        text.toInt(&isWhole);  // QSpinBox itself ignores commas, and would read "1,23" as 123
        return isWhole ? QSpinBox::validate(text, position) : QValidator::Invalid;
    }
    void fixup(QString& text) const override { text = QString::number(found_); }

private:
    int found_ = 0;
};

}  // namespace controls
