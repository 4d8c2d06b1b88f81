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
    Conversion,        // null or text to number, series to Boolean
    InvalidOperation,  // an operator that these operands don't have
    Array,             // a single value where a series is needed
    Index,             // outside a series or text
    Limit,             // time, depth or memory that a run may use
    Aborted,
};

/// Ends a run, or the `try` block of a script. Thrown by operators and host functions; it never leaves
/// TContext::Run.
struct TRunError {
    EErrorKind Kind;
    QString Message;
};

/// A host object together with the description of its fields.
struct TRecordRef {
    const TRecordType* Type = nullptr;
    std::shared_ptr<void> Object;

    bool operator==(const TRecordRef&) const = default;
};

class TValue;
/// What an array with bounds holds.
using TElements = std::vector<TValue>;

[[noreturn]] void Fail(EErrorKind kind, const QString& message);

/// Decimal or $hex digits with an optional sign, blanks around them allowed.
std::optional<qint64> TextToInteger(QStringView text);
/// A decimal number in the form that programs use, whatever the computer's language.
std::optional<double> TextToDouble(QStringView text);

/// What a variable or an expression of a script holds. Copying gives an independent value; only records are
/// references to the host's object.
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
    TValue(const T*) = delete;  // would silently become a Boolean

    bool IsNull() const { return Holds<std::monostate>(); }
    bool IsBoolean() const { return Holds<bool>(); }
    bool IsInteger() const { return Holds<qint64>(); }
    bool IsDouble() const { return Holds<double>(); }
    bool IsNumber() const { return IsInteger() || IsDouble(); }
    bool IsText() const { return Holds<QString>() || Holds<QChar>(); }
    bool IsSeries() const { return Holds<TSeries>(); }
    bool IsRecord() const { return Holds<TRecordRef>(); }
    bool IsElements() const { return Holds<std::shared_ptr<TElements>>(); }

    /// The series held; an array error for anything else.
    const TSeries& Series() const;
    TSeries& EditSeries();
    /// The record held; a conversion error for anything else.
    const TRecordRef& Record() const;

    /// Of an array with bounds; those for writing are this value's own.
    const TElements& Elements() const { return *std::get<std::shared_ptr<TElements>>(data_); }
    TElements& EditElements();
    bool IsElementsShared() const { return std::get<std::shared_ptr<TElements>>(data_).use_count() > 1; }

    /// Conversions fail with a conversion error. A Boolean counts as -1 and 0, a text as the number it
    /// writes.
    double ToDouble() const;
    /// Halves go to the even neighbour.
    qint64 ToInteger() const;
    /// As ToInteger, within 32 bits.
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
