#pragma once

#include <QSpinBox>

#include "controls/NumberLine.h"

namespace controls {

/// A whole number of the settings, typed and pasted in a TNumberLine. What is none stands there until the
/// user leaves it, and then gives way to the number that he found.
class TWholeNumberBox : public QSpinBox {
public:
    explicit TWholeNumberBox(QWidget* parent = nullptr) : QSpinBox(parent) { setLineEdit(new TNumberLine); }

protected:
    void focusInEvent(QFocusEvent* event) override {
        found_ = value();
        QSpinBox::focusInEvent(event);
    }
    QValidator::State validate(QString& text, int& position) const override {
        bool isWhole = false;
        text.toInt(&isWhole);  // the plain box drops commas as well, which makes 123 of "1,23"
        return isWhole ? QSpinBox::validate(text, position) : QValidator::Invalid;
    }
    void fixup(QString& text) const override { text = QString::number(found_); }

private:
    int found_ = 0;
};

}  // namespace controls
