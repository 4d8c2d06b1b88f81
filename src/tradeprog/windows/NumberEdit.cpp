#include "tradeprog/windows/NumberEdit.h"

#include <QFocusEvent>

#include <cmath>

#include "controls/InputText.h"
#include "dialogs/ReachedFields.h"
#include "tradeprog/order/Quotes.h"

namespace tradeprog {
namespace {

constexpr double MostParts = 100000;  // values are rounded to five decimals

}  // namespace

TNumberEdit::TNumberEdit(QWidget* parent) : TStepEdit(QStringLiteral("0"), parent) {
    AddArrows();
    setAlignment(Qt::AlignRight);
    setContextMenuPolicy(Qt::NoContextMenu);
    connect(this, &QLineEdit::textEdited, this, &TNumberEdit::Edited);
}

void TNumberEdit::StepBy(int steps) {
    bool isNumber = false;
    const double present = text().toDouble(&isNumber);
    if (!isNumber && !text().isEmpty()) return;
    // Rounded, so that 0.1 + 0.2 gives 0.3 and not 0.30000000000000004.
    const double step = GetStep ? GetStep() : 1;
    const double value = std::round((present + steps * step) * MostParts) / MostParts;
    controls::SetInputText(*this, value > 0 ? PriceText(value) : QStringLiteral("0"));
    Q_EMIT Edited();
}

void TNumberEdit::focusInEvent(QFocusEvent* event) {
    QLineEdit::focusInEvent(event);
    if (!dialogs::IsOfWindow(*event)) Q_EMIT Entered();
}

void TNumberEdit::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    bool isNumber = false;
    const double value = text().toDouble(&isNumber);
    // Not when only a message box takes the focus: the user can go on typing after "0." then.
    if (!dialogs::IsOfWindow(*event) && (text().isEmpty() || (isNumber && !(value > 0))))
        setText(QStringLiteral("0"));
}

}  // namespace tradeprog
