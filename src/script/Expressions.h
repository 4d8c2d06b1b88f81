#pragma once

#include "script/Nodes.h"

namespace script {

class TConstantExpression : public TExpression {
public:
    TConstantExpression(int offset, TType type, TValue value)
        : TExpression(offset, type, 1), value_(std::move(value)) {}
    TValue Evaluate(TFrame&) const override { return value_; }

private:
    TValue value_;
};

/// Where a variable is stored. `IsConst`: declared in a `const` section, or as a `const` parameter.
struct TPlace {
    enum class EKind : quint8 { Global, Local, Reference };

    EKind Kind = EKind::Global;
    bool IsConst = false;
    int Slot = 0;
    TType Type;
};

class TVariableExpression : public TTarget {
public:
    TVariableExpression(int offset, const TPlace& place) : TTarget(offset, place.Type, 1), place_(place) {}
    TValue Evaluate(TFrame& frame) const override { return *Address(frame); }
    void Assign(TFrame& frame, TValue value) const override;
    bool IsWritable() const override { return !place_.IsConst; }
    TValue* Address(TFrame& frame) const override;
    bool HasAddress() const override { return true; }
    const TPlace& Place() const { return place_; }

private:
    TPlace place_;
};

/// An element of a series, counted from 0, or a character of a text, counted from 1.
class TElementExpression : public TTarget {
public:
    TElementExpression(int offset, TType type, TExpressionPtr container, TExpressionPtr index);
    TValue Evaluate(TFrame& frame) const override;
    void Assign(TFrame& frame, TValue value) const override;
    bool IsWritable() const override;

private:
    qsizetype Index(TFrame& frame, const TValue& container) const;

    TExpressionPtr container_;
    TExpressionPtr index_;
};

/// An element of a variable that is an array with bounds.
class TArrayElementExpression : public TTarget {
public:
    TArrayElementExpression(int offset, std::unique_ptr<const TVariableExpression> array,
                            TExpressionPtr index);
    TValue Evaluate(TFrame& frame) const override;
    void Assign(TFrame& frame, TValue value) const override;
    bool IsWritable() const override { return array_->IsWritable(); }

private:
    size_t Place(TFrame& frame) const;

    std::unique_ptr<const TVariableExpression> array_;
    TExpressionPtr index_;
};

/// A field of a host record.
class TFieldExpression : public TTarget {
public:
    TFieldExpression(int offset, TExpressionPtr record, int field);
    TValue Evaluate(TFrame& frame) const override;
    void Assign(TFrame& frame, TValue value) const override;
    bool IsWritable() const override { return bool(field_.Set); }

private:
    const TRecordType::TField& field_;
    TExpressionPtr record_;
};

class TBinaryExpression : public TExpression {
public:
    /// `isShort`: `and` and `or` skip the right side if the left one decides the result.
    TBinaryExpression(int offset, TType type, EOperator op, TExpressionPtr left, TExpressionPtr right,
                      bool isShort);
    TValue Evaluate(TFrame& frame) const override;

private:
    EOperator op_;
    bool isShort_;
    TExpressionPtr left_;
    TExpressionPtr right_;
};

class TUnaryExpression : public TExpression {
public:
    TUnaryExpression(int offset, TType type, EOperator op, TExpressionPtr operand);
    TValue Evaluate(TFrame& frame) const override;

private:
    EOperator op_;
    TExpressionPtr operand_;
};

/// Values and ranges in a `case` label or after `in`.
class TChoices {
public:
    struct TRange {
        TExpressionPtr First;
        TExpressionPtr Last;  // null: a single value
    };

    explicit TChoices(std::vector<TRange> ranges) : ranges_(std::move(ranges)) {}
    bool Contain(TFrame& frame, const TValue& value) const;
    int Height() const;

private:
    std::vector<TRange> ranges_;
};

/// value in [1, 3..5]
class TMemberExpression : public TExpression {
public:
    TMemberExpression(int offset, TExpressionPtr value, TChoices choices);
    TValue Evaluate(TFrame& frame) const override;

private:
    TExpressionPtr value_;
    TChoices choices_;
};

class THostCallExpression : public TExpression {
public:
    /// `converting`: the arguments are converted to the types of the function's declaration.
    THostCallExpression(int offset, const TLibrary::TFunction& function,
                        std::vector<TExpressionPtr> arguments, bool converting);
    TValue Evaluate(TFrame& frame) const override;

private:
    const TLibrary::TFunction& function_;
    std::vector<TExpressionPtr> arguments_;
    bool converting_;
};

class TScriptCallExpression : public TExpression {
public:
    TScriptCallExpression(int offset, const TScriptFunction& function, std::vector<TExpressionPtr> arguments);
    TValue Evaluate(TFrame& frame) const override;

private:
    const TScriptFunction& function_;
    std::vector<TExpressionPtr> arguments_;
};

}  // namespace script
