#include "tradeprog/windows/NumberEdit.h"

#include <QFocusEvent>
#include <QRegularExpressionValidator>

#include <cmath>

#include "controls/PutText.h"
#include "dialogs/ReachedFields.h"
#include "tradeprog/order/Quotes.h"

namespace tradeprog {
namespace {

constexpr double MostParts = 100000;  // five decimals can be typed

}  // namespace

TNumberEdit::TNumberEdit(bool withPoint, QWidget* parent) : TStepEdit(QStringLiteral("0"), true, parent) {
    // Longer than any order takes: what is typed too much must be seen, and refused, not dropped.
    const QString form =
        withPoint ? QStringLiteral("[0-9]{0,10}(\\.[0-9]{0,5})?") : QStringLiteral("[0-9]{0,15}");
    setValidator(new QRegularExpressionValidator(QRegularExpression(form), this));
    setAlignment(Qt::AlignRight);
    setContextMenuPolicy(Qt::NoContextMenu);
    connect(this, &QLineEdit::textEdited, this, &TNumberEdit::Edited);
}

void TNumberEdit::StepBy(int steps) {
    // Steps are decimal fractions: rounded, so that 0.1 + 0.2 reads 0.3.
    const double value = std::round((text().toDouble() + steps * step_) * MostParts) / MostParts;
    controls::PutText(*this, value > 0 ? PriceText(value) : QStringLiteral("0"));
    Q_EMIT Edited();
}

void TNumberEdit::focusInEvent(QFocusEvent* event) {
    QLineEdit::focusInEvent(event);
    if (!dialogs::IsOfWindow(*event)) Q_EMIT Entered();
}

void TNumberEdit::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    // The user goes on typing behind "0." when he has read a message.
    if (!dialogs::IsOfWindow(*event) && !(text().toDouble() > 0)) setText(QStringLiteral("0"));
}

}  // namespace tradeprog
