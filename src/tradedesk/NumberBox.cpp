#include "tradedesk/NumberBox.h"

#include <QKeyEvent>

#include <algorithm>

#include "controls/InputText.h"
#include "dialogs/Warn.h"
#include "foundation/TypedNumber.h"
#include "trading/auto/AutoPrices.h"

namespace tradedesk {

namespace {

constexpr double LargestPrice = 99999999, LargestOffset = 100000;

QString Text(double value) {
    return trading::ShortPriceText(trading::ToUnits(value));
}

}  // namespace

TNumberBox::TNumberBox(int decimals, QWidget* parent)
    : TStepEdit(QStringLiteral("0"), parent),
      decimals_(decimals),
      least_(decimals > 0 ? 0 : -LargestOffset),
      most_(decimals > 0 ? LargestPrice : LargestOffset),
      step_(decimals > 0 ? 0.1 : 1) {}

void TNumberBox::setRange(double least, double most) {
    least_ = least;
    most_ = most;
    if (!Read()) setValue(least);
}

void TNumberBox::setValue(double value) {
    setText(Text(std::clamp(value, least_, most_)));
}

std::optional<double> TNumberBox::Read() const {
    const QString number = foundation::PlainNumber(text());
    // A comma in a typed number is refused, as it may be a mistyped decimal point.
    if (number.isEmpty() != text().isEmpty() || text().contains(u',')) return std::nullopt;
    const double value = number.toDouble();  // 0 for an empty field
    const bool isRight =
        value >= least_ && value <= most_ && Text(value).section(u'.', 1).size() <= decimals_;
    return isRight ? std::optional(value) : std::nullopt;
}

QString TNumberBox::GetText() const {
    return Text(value());
}

void TNumberBox::StepBy(int steps) {
    if (const std::optional<double> value = Read(); value)
        controls::SetInputText(*this, Text(std::clamp(*value + steps * step_, least_, most_)));
}

void TNumberBox::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_PageUp && event->key() != Qt::Key_PageDown)
        return TStepEdit::keyPressEvent(event);
    StepBy(event->key() == Qt::Key_PageUp ? 10 : -10);
}

bool CheckNumbers(const QWidget& window) {
    for (TNumberBox* box : window.findChildren<TNumberBox*>()) {
        if (!box->isVisibleTo(&window) || !box->isEnabled() || box->Read()) continue;
        dialogs::Warn(QStringLiteral("“%1”不是这里可以填写的数字").arg(box->text()), box);
        return false;
    }
    return true;
}

}  // namespace tradedesk
