#pragma once

#include "script/Binder.h"

namespace script {

/// Reads the grammar of a program. `TBinder` takes care of names and types. After an error, the parser
/// continues with the next statement, so that one compilation can report several errors.
class TParser {
public:
    TParser(const QString& source, std::shared_ptr<const TLibrary> library, EDialect dialect);

    /// Returns null if there are errors.
    std::shared_ptr<const TProgram> ParseProgram();
    /// Reads a source that is a single expression. Its value is assigned to the variable `result`.
    std::shared_ptr<const TProgram> ParseSingleExpression(const QString& result);
    const std::vector<TCompileStop>& Errors() const { return errors_; }

    /// Reads "function Name(parameters): type;", or the same with "procedure".
    TSignature ParseSignature();

private:
    class TNesting;

    const TToken& Peek(size_t ahead = 0) const {
        return tokens_[std::min(next_ + ahead, tokens_.size() - 1)];
    }
    bool LooksAt(EToken kind) const { return Peek().Kind == kind; }
    const TToken& Take();
    bool Accept(EToken kind);
    const TToken& Expect(EToken kind, const QString& name);
    [[noreturn]] void StopAtToken(const QString& expected) const;
    /// Calls `part`. If it fails, continues at the end of the statement.
    template <typename TPart>
    void Recover(TPart part);

    TType ParseType();
    /// Reads the type of a variable, which may also be an array with bounds.
    TType ParseVariableType();
    std::vector<TParameter> ParseParameters();
    TValue ParseDefault();

    /// Returns the statements that set constants and initial values.
    std::vector<TStatementPtr> ParseDeclarations();
    void ParseConstants(std::vector<TStatementPtr>& initial);
    void ParseVariables(std::vector<TStatementPtr>& initial);
    void ParseFunction();

    TStatementPtr ParseBlock(std::vector<TStatementPtr> before = {});  // begin … end
    std::vector<TStatementPtr> ParseStatements(std::initializer_list<EToken> ends);
    TStatementPtr ParseStatement();
    TStatementPtr ParseLoopBody();
    TStatementPtr ParseAssignmentOrCall();
    TStatementPtr ParseIf();
    TStatementPtr ParseFor();
    TStatementPtr ParseCase();
    TStatementPtr ParseTry();
    TStatementPtr ParseWith();

    TExpressionPtr ParseExpression();
    TExpressionPtr ParseSum();
    TExpressionPtr ParseProduct();
    TExpressionPtr ParseFactor();
    TExpressionPtr ParsePrimary();
    TExpressionPtr ParsePostfix(TExpressionPtr expression);
    std::vector<TExpressionPtr> ParseArguments();
    TChoices ParseChoices();

    std::shared_ptr<const TLibrary> library_;
    EDialect dialect_;
    TBinder binder_;
    std::vector<TToken> tokens_;  // the last one is End
    std::vector<TCompileStop> errors_;
    size_t next_ = 0;
    int nesting_ = 0;
    int loops_ = 0;
};

}  // namespace script
