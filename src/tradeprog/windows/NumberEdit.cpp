#include "tradeprog/windows/NumberEdit.h"

#include <QFocusEvent>
#include <QRegularExpressionValidator>

#include <cmath>
#include <utility>

#include "tradeprog/order/Quotes.h"

namespace tradeprog {
namespace {

constexpr double MostParts = 100000;  // five decimals can be typed

/// The focus stays in the window, which is left for another one or for a menu.
bool IsOfWindow(const QFocusEvent& event) {
    return event.reason() == Qt::PopupFocusReason || event.reason() == Qt::ActiveWindowFocusReason;
}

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
    setText(value > 0 ? PriceText(value) : QStringLiteral("0"));
    Q_EMIT Edited();
}

void TNumberEdit::focusInEvent(QFocusEvent* event) {
    QLineEdit::focusInEvent(event);
    if (std::exchange(isAway_, false) && IsOfWindow(*event)) return;
    selectAll();
    Q_EMIT Entered();
}

void TNumberEdit::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    isAway_ = IsOfWindow(*event);
    if (!(text().toDouble() > 0)) setText(QStringLiteral("0"));
}

}  // namespace tradeprog
