#include "controls/NumberLine.h"

#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QValidator>

#include "foundation/TypedNumber.h"

namespace controls {

class TNumberLine::TReader : public QValidator {
public:
    using QValidator::QValidator;
    State validate(QString& text, int& cursor) const override {
        text = foundation::PlainSigns(text);
        // While the user types, a comma may be a mistyped decimal point, so it is not removed.
        const QString number = IsTyping ? QString() : foundation::PlainNumber(text);
        if (!number.isEmpty() && number != text) cursor = int((text = number).size());
        return Acceptable;
    }
    bool IsTyping = false;
};

TNumberLine::TNumberLine(const QString& text, QWidget* parent)
    : QLineEdit(parent), reader_(new TReader(this)) {
    setValidator(reader_);
    setText(text);
}

void TNumberLine::keyPressEvent(QKeyEvent* event) {
    const QScopedValueRollback typing(reader_->IsTyping, !event->matches(QKeySequence::Paste));
    QLineEdit::keyPressEvent(event);
}

}  // namespace controls
