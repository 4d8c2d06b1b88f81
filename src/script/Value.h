#pragma once

#include "script/Series.h"

#include <QString>

#include <memory>
#include <optional>
#include <variant>
#include <vector>

namespace script {

class TRecordType;

enum class EErrorKind {
    Conversion,        // such as null or text to number, or series to Boolean
    InvalidOperation,  // an operator that doesn't accept these operands
    Array,             // a single value where a series is needed
    Index,             // outside a series or text
    Limit,             // a run has used up its time, depth or memory
    Aborted,
};

/// Ends a run, or the `try` block of a script. Thrown by operators and host functions, and caught in
/// `TContext::Run`.
struct TRunError {
    EErrorKind Kind;
    QString Message;
};

/// A host object and its record type.
struct TRecordRef {
    const TRecordType* Type = nullptr;
    std::shared_ptr<void> Object;

    bool operator==(const TRecordRef&) const = default;
};

class TValue;
/// The elements of an array with bounds.
using TElements = std::vector<TValue>;

[[noreturn]] void Fail(EErrorKind kind, const QString& message);

/// Reads decimal or $hex digits, with an optional sign and blanks around them.
std::optional<qint64> TextToInteger(QStringView text);
/// Reads a decimal number. The decimal separator is always a point, whatever the computer's language.
std::optional<double> TextToDouble(QStringView text);

/// The value of a variable or expression. Copies are independent of each other, except for records, which
/// refer to an object of the host.
class TValue {
public:
    TValue() = default;  // null
    TValue(bool value) : data_(value) {}
    TValue(int value) : data_(qint64(value)) {}
    TValue(qint64 value) : data_(value) {}
    TValue(double value) : data_(value) {}
    TValue(QChar value) : data_(value) {}
    TValue(const QString& value) : data_(value) {}
    TValue(TSeries value) : data_(std::move(value)) {}
    TValue(TRecordRef value) : data_(std::move(value)) {}
    TValue(std::shared_ptr<TElements> value) : data_(std::move(value)) {}
    template <typename T>
    TValue(const T*) = delete;  // a pointer would silently become a Boolean

    bool IsNull() const { return Holds<std::monostate>(); }
    bool IsBoolean() const { return Holds<bool>(); }
    bool IsInteger() const { return Holds<qint64>(); }
    bool IsDouble() const { return Holds<double>(); }
    bool IsNumber() const { return IsInteger() || IsDouble(); }
    bool IsText() const { return Holds<QString>() || Holds<QChar>(); }
    bool IsSeries() const { return Holds<TSeries>(); }
    bool IsRecord() const { return Holds<TRecordRef>(); }
    bool IsElements() const { return Holds<std::shared_ptr<TElements>>(); }

    /// The series; an array error if this is anything else.
    const TSeries& Series() const;
    TSeries& EditSeries();
    /// The record; a conversion error if this is anything else.
    const TRecordRef& Record() const;

    /// The elements of an array with bounds. Shared ones are copied before writing.
    const TElements& Elements() const { return *std::get<std::shared_ptr<TElements>>(data_); }
    TElements& EditElements();
    bool IsElementsShared() const { return std::get<std::shared_ptr<TElements>>(data_).use_count() > 1; }

    /// These conversions may fail with a conversion error. A Boolean counts as -1 or 0, a text as the number
    /// in it.
    double ToDouble() const;
    /// The number that a single value stands for beside a series. True is 1 there, as in the series that
    /// comparisons return.
    double ToBarValue() const { return IsBoolean() ? double(ToBoolean()) : ToDouble(); }
    /// Rounds to the nearest integer; halves to the even one.
    qint64 ToInteger() const;
    /// Like `ToInteger`, but limited to 32 bits.
    int ToInt32() const;
    bool ToBoolean() const;
    QString ToText() const;

    bool operator==(const TValue&) const = default;

private:
    template <typename T>
    bool Holds() const {
        return std::holds_alternative<T>(data_);
    }

    std::variant<std::monostate, bool, qint64, double, QChar, QString, TSeries, TRecordRef,
                 std::shared_ptr<TElements>>
        data_;
};

}  // namespace script
