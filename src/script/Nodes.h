#pragma once

#include "script/Context.h"
#include "script/Operators.h"

#include <algorithm>

namespace script {

/// The tree that a program is. Nodes never change after compilation and hold nothing of a run; what a run
/// knows stands in the frame that it hands down.

/// One call of a script function, or the main program.
struct TFrame {
    TContext& Context;
    std::span<TValue> Locals;
    std::span<TValue*> References;  // by local slot, set for `var` parameters

    /// Names the place that an error in the next operation belongs to.
    void At(int offset) const { Context.position_ = offset; }
    std::span<TValue> Globals() const { return Context.variables_; }
};

/// The part of the machine's stack that a call takes while it runs. Too much of it is a limit error.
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
    /// Nodes on the longest way down: what an evaluation takes of the machine's stack.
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
    /// Where the value lies, when it is a variable of the running program.
    virtual TValue* Address(TFrame&) const { return nullptr; }
    virtual bool HasAddress() const { return false; }
};

/// Why a statement ended.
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

/// The value as a variable of this type keeps it; a conversion error when it has no such form.
TValue ConvertTo(const TType& type, TValue value);
/// What a declared variable holds at first.
TValue InitialValue(const TType& type);

/// The memory that a variable may take, in pieces of 16 KB. Those of a function count as height of its call,
/// so that deep recursion ends before it has eaten the computer's memory.
int RoomOf(const TType& type);

/// A function of the script itself. Locals: parameters, then the result, then declared variables.
struct TScriptFunction {
    TSignature Signature;
    std::vector<TType> Locals;
    TStatementPtr Body;
    int ResultSlot = -1;  // -1: a procedure
    int Room = 0;         // see RoomOf

    TValue Call(TFrame& caller, std::span<const TExpressionPtr> arguments) const;
};

}  // namespace script
