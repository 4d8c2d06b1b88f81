#pragma once

#include "script/Lexer.h"
#include "script/Program.h"
#include "script/Statements.h"

namespace script {

/// Gives a meaning to what the parser reads: finds names, assigns places to variables, checks types and
/// creates the nodes. All functions throw TCompileStop if the program is invalid.
class TBinder {
public:
    using TArguments = std::vector<TExpressionPtr>;

    TBinder(std::shared_ptr<const TLibrary> library, EDialect dialect);

    /// The type array[first..last] of element.
    TType ArrayType(int offset, qint64 first, qint64 last, const TType& element);
    /// Declares a variable of the current function, or else of the program.
    std::unique_ptr<const TTarget> DeclareVariable(const TToken& name, const TType& type);
    /// Declares a constant. Returns the statement that sets it when the function or program starts.
    TStatementPtr DeclareConstant(const TToken& name, TExpressionPtr value);

    /// Begins a function. Until its end, names are declared in it and looked up there first. Completes an
    /// earlier `forward` declaration.
    void BeginFunction(TSignature signature, int offset);
    /// Ends the function. A null body means a `forward` declaration; the body follows later.
    void EndFunction(TStatementPtr body);
    /// Returns the complete program. Throws if a function has no body.
    std::shared_ptr<const TProgram> Finish(TStatementPtr main);

    /// For `with`: until `CloseRecord`, the fields of the record are found as names.
    void OpenRecord(TExpressionPtr record);
    void CloseRecord() { records_.pop_back(); }

    /// Finds a variable, constant or field by name; null if it is a function.
    TExpressionPtr Name(const TToken& name) const;
    TExpressionPtr Call(const TToken& name, TArguments arguments) const;
    /// In a function, its result variable if the name is that of the function itself; otherwise null.
    std::unique_ptr<const TTarget> OwnResult(const TToken& name) const;

    TExpressionPtr Literal(const TToken& token) const;
    TExpressionPtr Field(TExpressionPtr record, const TToken& name) const;
    TExpressionPtr Element(int offset, TExpressionPtr container, TExpressionPtr index) const;
    TExpressionPtr Binary(EOperator op, int offset, TExpressionPtr left, TExpressionPtr right) const;
    /// `value in [choices]`.
    TExpressionPtr Member(int offset, TExpressionPtr value, TChoices choices) const;
    TExpressionPtr Unary(EOperator op, int offset, TExpressionPtr operand) const;

    std::unique_ptr<const TTarget> Target(TExpressionPtr expression) const;
    TStatementPtr Assign(TExpressionPtr target, TExpressionPtr value) const;
    /// Return the expression after checking that it can be a condition, or a whole number.
    TExpressionPtr Condition(TExpressionPtr expression) const;
    TExpressionPtr Bound(TExpressionPtr expression) const;

private:
    void CheckNew(const TToken& name) const;
    void CheckArguments(const TSignature& signature, const TArguments& arguments, int offset) const;
    TPlace AddPlace(const QString& name, const TType& type, bool isConst);
    std::optional<TPlace> FindVariable(QStringView name) const;

    EDialect dialect_;
    std::shared_ptr<TProgram> program_;
    QHash<QString, TPlace> globals_;
    QHash<QString, TPlace> locals_;
    QHash<QString, TScriptFunction*> functions_;
    QHash<const TScriptFunction*, int> forward_;  // without a body so far: position of the declaration
    TScriptFunction* current_ = nullptr;
    std::vector<TPlace> records_;
    int room_ = 0;  // used by the program's variables; see `RoomOf`
};

}  // namespace script
