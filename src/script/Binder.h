#pragma once

#include "script/Lexer.h"
#include "script/Program.h"
#include "script/Statements.h"

namespace script {

/// Gives the parser's words their meaning: finds names, hands out the places of variables, checks types and
/// makes the nodes. Every operation throws TCompileStop for what the program may not do.
class TBinder {
public:
    using TArguments = std::vector<TExpressionPtr>;

    TBinder(std::shared_ptr<const TLibrary> library, EDialect dialect);

    /// array[first..last] of element
    TType ArrayType(int offset, qint64 first, qint64 last, const TType& element);
    /// A declared variable of the current function or of the program.
    std::unique_ptr<const TTarget> DeclareVariable(const TToken& name, const TType& type);
    /// A name for a value; returns the statement that sets it when the function or program starts.
    TStatementPtr DeclareConstant(const TToken& name, TExpressionPtr value);

    /// From here on names are those of the function. Completes an earlier `forward` declaration.
    void BeginFunction(TSignature signature, int offset);
    /// Null body: declared `forward`, its body follows later.
    void EndFunction(TStatementPtr body);
    /// Throws for a function whose body never came.
    std::shared_ptr<const TProgram> Finish(TStatementPtr main);

    /// `with`: the record's fields are found as names until it is closed.
    void OpenRecord(TExpressionPtr record);
    void CloseRecord() { records_.pop_back(); }

    /// A variable, constant or field by name; null when the name is a function.
    TExpressionPtr Name(const TToken& name) const;
    TExpressionPtr Call(const TToken& name, TArguments arguments) const;
    /// The result of the function that the name stands in, when it is that function's own name; else null.
    std::unique_ptr<const TTarget> OwnResult(const TToken& name) const;

    TExpressionPtr Literal(const TToken& token) const;
    TExpressionPtr Field(TExpressionPtr record, const TToken& name) const;
    TExpressionPtr Element(int offset, TExpressionPtr container, TExpressionPtr index) const;
    TExpressionPtr Binary(EOperator op, int offset, TExpressionPtr left, TExpressionPtr right) const;
    TExpressionPtr Member(int offset, TExpressionPtr value, TChoices choices) const;
    TExpressionPtr Unary(EOperator op, int offset, TExpressionPtr operand) const;

    std::unique_ptr<const TTarget> Target(TExpressionPtr expression) const;
    TStatementPtr Assign(TExpressionPtr target, TExpressionPtr value) const;
    /// The expression, checked to be one that can stand as a condition or as a bound.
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
    QHash<const TScriptFunction*, int> forward_;  // declared, without a body yet: place of the declaration
    TScriptFunction* current_ = nullptr;
    std::vector<TPlace> records_;
    int room_ = 0;  // of the program's declared variables
};

}  // namespace script
