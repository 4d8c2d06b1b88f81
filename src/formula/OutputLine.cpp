#include "formula/OutputLine.h"

namespace formula {

using script::TValue;

void TArrayVariable::SetValues(const TValue& values, bool append) {
    if (values.IsNull()) return;
    if (!append || !values.IsSeries() || !value_.IsSeries()) {
        value_ = values;
        return;
    }
    value_.EditSeries().ReplaceNewest(values.Series().View());
}

bool TArrayVariable::CanTakeNewest(const TArrayVariable& line, qsizetype ownLength, qsizetype length) const {
    const auto fits = [&](const TValue& own, const TValue& newest) {
        if (!own.IsSeries() || !newest.IsSeries()) return own.IsSeries() == newest.IsSeries();
        return own.Series().Size() == ownLength && newest.Series().Size() == length;
    };
    return fits(value_, line.value_) && fits(secondValues_, line.secondValues_);
}

void TArrayVariable::TakeNewest(const TArrayVariable& line, qsizetype changed) {
    const auto take = [changed](TValue& own, const TValue& newest) {
        if (own.IsSeries())
            own.EditSeries().ReplaceNewest(newest.Series().View().last(size_t(changed)));
        else
            own = newest;
    };
    take(value_, line.value_);
    take(secondValues_, line.secondValues_);
}

qsizetype TArrayVariable::GetCount() const {
    return value_.IsSeries() ? value_.Series().Size() : value_.IsNull() ? 0 : 1;
}

double TArrayVariable::ValueAt(const TValue& value, qsizetype index) {
    if (value.IsSeries())
        return index < 0 || index >= value.Series().Size() ? script::NoValue : value.Series()[index];
    const bool isNumber = value.IsNumber() || value.IsBoolean();
    return index == 0 && isNumber ? value.ToBarValue() : script::NoValue;
}

}  // namespace formula
