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

qsizetype TArrayVariable::GetCount() const {
    return value_.IsSeries() ? value_.Series().Size() : value_.IsNull() ? 0 : 1;
}

double TArrayVariable::ValueAt(const TValue& value, qsizetype index) {
    if (value.IsSeries())
        return index < 0 || index >= value.Series().Size() ? script::NoValue : value.Series()[index];
    const bool isNumber = value.IsNumber() || value.IsBoolean();
    return index == 0 && isNumber ? value.ToDouble() : script::NoValue;
}

}  // namespace formula
