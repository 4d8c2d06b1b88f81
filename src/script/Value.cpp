#include "script/Value.h"

#include <cmath>
#include <limits>

namespace script {

namespace {

[[noreturn]] void FailConversion(const TValue& value, const QString& target) {
    const QString source = value.IsNull()       ? QStringLiteral("空值")
                           : value.IsSeries()   ? QStringLiteral("序列")
                           : value.IsRecord()   ? QStringLiteral("记录")
                           : value.IsElements() ? QStringLiteral("数组")
                           : value.IsText()     ? u'\'' + value.ToText().left(40) + u'\''
                                                : value.ToText();
    Fail(EErrorKind::Conversion, QStringLiteral("%1 不能转换为%2").arg(source, target));
}

}  // namespace

void Fail(EErrorKind kind, const QString& message) {
    throw TRunError{kind, message};
}

std::optional<qint64> TextToInteger(QStringView text) {
    text = text.trimmed();
    const bool negative = text.startsWith(u'-');
    if (negative || text.startsWith(u'+')) text = text.sliced(1);
    const bool hex = text.startsWith(u'$');
    if (hex) text = text.sliced(1);
    if (text.isEmpty() || text.front() == u'-' || text.front() == u'+') return std::nullopt;
    bool ok = false;
    const qint64 value = text.toLongLong(&ok, hex ? 16 : 10);
    if (!ok) return std::nullopt;
    return negative ? -value : value;
}

std::optional<double> TextToDouble(QStringView text) {
    bool ok = false;
    const double value = text.trimmed().toDouble(&ok);
    if (!ok || !std::isfinite(value)) return std::nullopt;
    return value;
}

const TSeries& TValue::Series() const {
    if (const auto* series = std::get_if<TSeries>(&data_)) return *series;
    Fail(EErrorKind::Array, QStringLiteral("此处需要序列，而不是单个数值"));
}

TSeries& TValue::EditSeries() {
    return const_cast<TSeries&>(std::as_const(*this).Series());
}

const TRecordRef& TValue::Record() const {
    if (const auto* record = std::get_if<TRecordRef>(&data_)) return *record;
    FailConversion(*this, QStringLiteral("记录"));
}

TElements& TValue::EditElements() {
    auto& elements = std::get<std::shared_ptr<TElements>>(data_);
    if (IsElementsShared()) elements = std::make_shared<TElements>(*elements);
    return *elements;
}

double TValue::ToDouble() const {
    if (const auto* number = std::get_if<double>(&data_)) return *number;
    if (const auto* number = std::get_if<qint64>(&data_)) return double(*number);
    if (const auto* flag = std::get_if<bool>(&data_)) return *flag ? -1 : 0;
    if (IsText()) {
        if (const auto number = TextToDouble(ToText())) return *number;
    }
    FailConversion(*this, QStringLiteral("数值"));
}

qint64 TValue::ToInteger() const {
    if (const auto* number = std::get_if<qint64>(&data_)) return *number;
    if (IsText()) {
        if (const auto number = TextToInteger(ToText())) return *number;
    }
    const double rounded = std::nearbyint(ToDouble());
    // 2^63 is the first value out of range. A NaN also fails this comparison.
    if (!(std::abs(rounded) < 9223372036854775808.0)) FailConversion(*this, QStringLiteral("整数"));
    return qint64(rounded);
}

int TValue::ToInt32() const {
    const qint64 value = ToInteger();
    using TLimits = std::numeric_limits<qint32>;
    if (value < TLimits::min() || value > TLimits::max()) FailConversion(*this, QStringLiteral("整数"));
    return int(value);
}

bool TValue::ToBoolean() const {
    if (const auto* flag = std::get_if<bool>(&data_)) return *flag;
    if (IsNumber()) return ToDouble() != 0;
    if (IsText()) {
        const QString text = ToText();
        if (text.compare(u"true", Qt::CaseInsensitive) == 0) return true;
        if (text.compare(u"false", Qt::CaseInsensitive) == 0) return false;
    }
    FailConversion(*this, QStringLiteral("真假值"));
}

QString TValue::ToText() const {
    if (const auto* text = std::get_if<QString>(&data_)) return *text;
    if (const auto* letter = std::get_if<QChar>(&data_)) return *letter;
    if (const auto* flag = std::get_if<bool>(&data_))
        return *flag ? QStringLiteral("True") : QStringLiteral("False");
    if (const auto* number = std::get_if<qint64>(&data_)) return QString::number(*number);
    if (const auto* number = std::get_if<double>(&data_)) return QString::number(*number, 'g', 15);
    FailConversion(*this, QStringLiteral("文字"));
}

}  // namespace script
