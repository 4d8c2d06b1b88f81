#pragma once

#include "script/Context.h"
#include "script/Operators.h"

#include <algorithm>

namespace script {

/// The nodes of a program's tree. They don't change after compilation and store nothing about a run: its
/// state is in the frame that is passed down.

/// The state of one call of a script function, or of the main program.
struct TFrame {
    TContext& Context;
    std::span<TValue> Locals;
    std::span<TValue*> References;  // by local slot; only for `var` parameters

    /// Sets the position that is reported if the next operation fails.
    void At(int offset) const { Context.position_ = offset; }
    std::span<TValue> Globals() const { return Context.variables_; }
};

/// Counts the part of the thread's stack that a call needs while it runs. Too much is a limit error.
class TStackUse {
public:
    TStackUse(TContext& context, int height);
    ~TStackUse() { context_.depth_ -= height_; }
    TStackUse(const TStackUse&) = delete;
    TStackUse& operator=(const TStackUse&) = delete;

private:
    TContext& context_;
    int height_;
};

class TExpression {
public:
    TExpression(int offset, TType type, int height) : offset_(offset), height_(height), type_(type) {}
    virtual ~TExpression() = default;

    virtual TValue Evaluate(TFrame& frame) const = 0;

    int Offset() const { return offset_; }
    const TType& Type() const { return type_; }
    /// The number of nodes on the longest path down the tree, which determines how much stack an evaluation
    /// needs.
    int Height() const { return height_; }

private:
    int offset_;
    int height_;
    TType type_;
};
using TExpressionPtr = std::unique_ptr<const TExpression>;

/// An expression that can be assigned to.
class TTarget : public TExpression {
public:
    using TExpression::TExpression;
    virtual void Assign(TFrame& frame, TValue value) const = 0;
    virtual bool IsWritable() const = 0;
    /// The address of the value, if it is a variable of the running program; otherwise null.
    virtual TValue* Address(TFrame&) const { return nullptr; }
    virtual bool HasAddress() const { return false; }
};

/// How a statement ended.
enum class EFlow : quint8 { Next, Break, Continue, Exit };

class TStatement {
public:
    explicit TStatement(int height) : height_(height) {}
    virtual ~TStatement() = default;
    virtual EFlow Execute(TFrame& frame) const = 0;
    int Height() const { return height_; }

private:
    int height_;
};
using TStatementPtr = std::unique_ptr<const TStatement>;

template <typename TNode>
int HighestOf(const std::vector<std::unique_ptr<const TNode>>& nodes) {
    int height = 0;
    for (const auto& node : nodes)
        height = std::max(height, node->Height());
    return height;
}

/// Converts a value to the type of a variable. Fails with a conversion error if that isn't possible.
TValue ConvertTo(const TType& type, TValue value);
/// The initial value of a declared variable.
TValue InitialValue(const TType& type);

/// The memory that a variable may need, in units of 16 KB. That of a function's variables is added to the
/// height of its calls, so that deep recursion ends before the memory is used up.
int RoomOf(const TType& type);

/// A function defined in the script. `Locals` are its parameters, then the result, then its variables.
struct TScriptFunction {
    TSignature Signature;
    std::vector<TType> Locals;
    TStatementPtr Body;
    int ResultSlot = -1;  // -1: a procedure
    int Room = 0;         // see RoomOf

    TValue Call(TFrame& caller, std::span<const TExpressionPtr> arguments) const;
};

}  // namespace script
