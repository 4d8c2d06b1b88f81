#pragma once

#include "script/Value.h"

#include <QHash>
#include <QStringList>

#include <functional>
#include <optional>
#include <span>
#include <vector>

namespace script {

class TContext;

enum class EType : quint8 {
    None,  // the result of a procedure
    Variant,
    Boolean,
    Byte,
    Word,
    SmallInt,
    Integer,
    Double,
    Char,
    String,
    Array,
    Pointer,
    Record,
    BoundedArray,  // only for variables of the trading dialect
};

/// array[First..First + Size - 1] of Element
struct TArrayBounds {
    qint64 First = 0;
    int Size = 0;
    EType Element = EType::Variant;
};

/// Type of a variable, parameter or expression.
struct TType {
    EType Kind = EType::Variant;
    const TRecordType* Record = nullptr;   // for EType::Record
    const TArrayBounds* Bounds = nullptr;  // for EType::BoundedArray; each declaration is a type of its own

    TType(EType kind = EType::Variant) : Kind(kind) {}
    TType(const TRecordType& record) : Kind(EType::Record), Record(&record) {}
    TType(const TArrayBounds& bounds) : Kind(EType::BoundedArray), Bounds(&bounds) {}
    bool operator==(const TType&) const = default;
};

/// A record type of the host, whose fields scripts can read and write. `Get` and `Set` must do the locking
/// that a shared object needs, as they are called on any thread that runs a script.
class TRecordType {
public:
    struct TField {
        QString Name;
        TType Type;
        std::function<TValue(void* object)> Get;
        std::function<void(void* object, const TValue& value)> Set;  // empty: read-only
    };

    TRecordType(QString name, std::vector<TField> fields);

    const QString& Name() const { return name_; }
    const std::vector<TField>& Fields() const { return fields_; }
    /// Index of a field by its name, in any letter case; -1 if there is none.
    int FindField(QStringView name) const;

private:
    QString name_;
    std::vector<TField> fields_;
};

enum class EPassing : quint8 { Value, Const, Var };

struct TParameter {
    QString Name;
    TType Type;
    EPassing Passing = EPassing::Value;
    std::optional<TValue> Default;

    bool operator==(const TParameter&) const = default;
};

struct TSignature {
    QString Name;
    std::vector<TParameter> Parameters;
    TType Result = EType::None;

    /// The number of parameters before the first one with a default value.
    size_t RequiredCount() const;

    bool operator==(const TSignature&) const = default;
};

/// The arguments of a call in the order of the declaration, including default values. After the function has
/// returned, `var` arguments are assigned back from here.
struct TCall {
    TContext& Context;
    std::span<TValue> Arguments;

    const TValue& operator[](size_t index) const { return Arguments[index]; }
};

/// A function of the host. It may throw TRunError to end the run.
using THostFunction = std::function<TValue(TCall& call)>;

/// The names that a host offers to programs: constants, variables, record types and functions. They are found
/// in any letter case, first in this library and then in its parent. Once complete, share it as
/// `std::shared_ptr<const TLibrary>`: programs on several threads may use one library at once.
class TLibrary {
public:
    struct TConstant {
        TType Type;
        TValue Value;
    };
    struct TVariable {
        TType Type;
    };
    struct TFunction {
        TSignature Signature;
        THostFunction Call;
    };
    using TItem = std::variant<TConstant, TVariable, TFunction, TRecordType>;
    struct TEntry {
        QString Name;
        TItem Item;
    };

    explicit TLibrary(std::shared_ptr<const TLibrary> parent = nullptr);

    /// These functions return false if this library or a parent already has the name.
    bool AddConstant(const QString& name, const TType& type, const TValue& value);
    bool AddVariable(const QString& name, const TType& type);
    bool AddRecordType(TRecordType type);
    /// The declaration is written as in a program: "function MA(Item: array of Double; count: Integer): array
    /// of Double;". Throws std::invalid_argument if it isn't valid.
    bool AddFunction(const QString& declaration, THostFunction call);

    const TEntry* Find(QStringView name) const;
    const TRecordType* FindRecordType(QStringView name) const;

    const TLibrary* Parent() const { return parent_.get(); }
    /// In the order in which they were added. The addresses are valid as long as the library.
    const std::vector<std::unique_ptr<const TEntry>>& Entries() const { return entries_; }

private:
    bool Add(const QString& name, TItem item);

    std::shared_ptr<const TLibrary> parent_;
    std::vector<std::unique_ptr<const TEntry>> entries_;
    QHash<QString, const TEntry*> byName_;
};

}  // namespace script
