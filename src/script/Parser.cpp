#include "script/Parser.h"

#include <algorithm>

namespace script {

namespace {

/// Limits the nesting of brackets, signs and statements. Each level takes about a kilobyte of the thread's
/// stack.
constexpr int MaxNesting = 200;
constexpr size_t MaxErrors = 50;

struct TOperatorToken {
    EToken Token;
    EOperator Operator;
};

constexpr TOperatorToken Comparisons[]{
    {EToken::Equal, EOperator::Equal},     {EToken::NotEqual, EOperator::NotEqual},
    {EToken::Less, EOperator::Less},       {EToken::LessEqual, EOperator::LessEqual},
    {EToken::Greater, EOperator::Greater}, {EToken::GreaterEqual, EOperator::GreaterEqual},
    {EToken::In, EOperator::In},           {EToken::Is, EOperator::Is},
};
constexpr TOperatorToken Sums[]{
    {EToken::Plus, EOperator::Add},
    {EToken::Minus, EOperator::Subtract},
    {EToken::Or, EOperator::Or},
    {EToken::Xor, EOperator::Xor},
};
constexpr TOperatorToken Products[]{
    {EToken::Star, EOperator::Multiply},  {EToken::Slash, EOperator::Divide},
    {EToken::Div, EOperator::IntDivide},  {EToken::Mod, EOperator::Modulo},
    {EToken::And, EOperator::And},        {EToken::Shl, EOperator::ShiftLeft},
    {EToken::Shr, EOperator::ShiftRight},
};

const TOperatorToken* FindOperator(std::span<const TOperatorToken> operators, EToken token) {
    const auto found = std::ranges::find(operators, token, &TOperatorToken::Token);
    return found == operators.end() ? nullptr : &*found;
}

struct TTypeName {
    QStringView Name;
    EType Type;
};

constexpr TTypeName TypeNames[]{
    {u"integer", EType::Integer}, {u"longint", EType::Integer},   {u"tcolor", EType::Integer},
    {u"double", EType::Double},   {u"single", EType::Double},     {u"extended", EType::Double},
    {u"real", EType::Double},     {u"tdatetime", EType::Double},  {u"string", EType::String},
    {u"char", EType::Char},       {u"boolean", EType::Boolean},   {u"byte", EType::Byte},
    {u"word", EType::Word},       {u"smallint", EType::SmallInt}, {u"pointer", EType::Pointer},
    {u"variant", EType::Variant},
};

}  // namespace

class TParser::TNesting {
public:
    explicit TNesting(TParser& parser) : depth_(parser.nesting_) {
        if (depth_ == MaxNesting) throw TCompileStop{QStringLiteral("嵌套太深"), parser.Peek().Offset};
        ++depth_;
    }
    ~TNesting() { --depth_; }

private:
    int& depth_;
};

TParser::TParser(const QString& source, std::shared_ptr<const TLibrary> library, EDialect dialect)
    : library_(library), dialect_(dialect), binder_(std::move(library), dialect) {
    TLexer lexer(source);
    do {
        try {
            tokens_.push_back(lexer.Next());
        } catch (const TCompileStop& error) {
            if (errors_.size() < MaxErrors) errors_.push_back(error);
        }
    } while (tokens_.empty() || tokens_.back().Kind != EToken::End);
}

const TToken& TParser::Take() {
    const TToken& token = Peek();
    if (next_ + 1 < tokens_.size()) ++next_;
    return token;
}

bool TParser::Accept(EToken kind) {
    if (!LooksAt(kind)) return false;
    Take();
    return true;
}

const TToken& TParser::Expect(EToken kind, const QString& name) {
    if (!LooksAt(kind)) StopAtToken(name);
    return Take();
}

void TParser::StopAtToken(const QString& expected) const {
    const TToken& token = Peek();
    // The end of the text or of a statement isn't worth mentioning, as the user may not have typed it.
    QString text = QStringLiteral("缺少 %1").arg(expected);
    if (token.Kind != EToken::End && token.Kind != EToken::Semicolon)
        text += QStringLiteral("，却遇到 %1").arg(token.Text);
    throw TCompileStop{text, token.Offset};
}

template <typename TPart>
void TParser::Recover(TPart part) {
    try {
        part();
    } catch (const TCompileStop& error) {
        if (errors_.size() == MaxErrors) throw;
        errors_.push_back(error);
        while (!LooksAt(EToken::Semicolon) && !LooksAt(EToken::EndWord) && !LooksAt(EToken::End))
            Take();
    }
}

// Declarations

TType TParser::ParseType() {
    if (Accept(EToken::Array)) {
        Expect(EToken::Of, QStringLiteral("of"));
        ParseType();
        return EType::Array;
    }
    const TToken& name = Expect(EToken::Identifier, QStringLiteral("类型"));
    for (const TTypeName& type : TypeNames)
        if (name.Text.compare(type.Name, Qt::CaseInsensitive) == 0) return type.Type;
    if (const TRecordType* record = library_ ? library_->FindRecordType(name.Text) : nullptr) return *record;
    throw TCompileStop{QStringLiteral("未定义的类型 %1").arg(name.Text), name.Offset};
}

TType TParser::ParseVariableType() {
    const int offset = Peek().Offset;
    if (dialect_ != EDialect::Trading || !LooksAt(EToken::Array) || Peek(1).Kind != EToken::LeftBracket)
        return ParseType();
    Take();
    Take();
    const auto bound = [this] {
        const int place = Peek().Offset;
        const TValue value = ParseDefault();
        if (!value.IsInteger()) throw TCompileStop{QStringLiteral("数组的边界必须是整数"), place};
        return value.ToInteger();
    };
    const qint64 first = bound();
    Expect(EToken::DotDot, QStringLiteral("'..'"));
    const qint64 last = bound();
    Expect(EToken::RightBracket, QStringLiteral("']'"));
    Expect(EToken::Of, QStringLiteral("of"));
    return binder_.ArrayType(offset, first, last, ParseType());
}

TValue TParser::ParseDefault() {
    const bool negative = Accept(EToken::Minus);
    const TToken& token = Take();
    switch (token.Kind) {
        case EToken::Integer:
        case EToken::Float:
            return negative ? Apply(EOperator::Negate, token.Value) : token.Value;
        case EToken::Text:
            return token.Value;
        case EToken::True:
        case EToken::False:
            return token.Kind == EToken::True;
        default:
            throw TCompileStop{QStringLiteral("默认值必须是常量"), token.Offset};
    }
}

std::vector<TParameter> TParser::ParseParameters() {
    std::vector<TParameter> parameters;
    if (!Accept(EToken::LeftParen) || Accept(EToken::RightParen)) return parameters;
    do {
        const EPassing passing = Accept(EToken::Var)     ? EPassing::Var
                                 : Accept(EToken::Const) ? EPassing::Const
                                                         : EPassing::Value;
        const size_t first = parameters.size();
        do {
            const QString name = Expect(EToken::Identifier, QStringLiteral("参数名")).Text.toString();
            parameters.push_back({name, EType::Variant, passing, {}});
        } while (Accept(EToken::Comma));
        Expect(EToken::Colon, QStringLiteral("':'"));
        const TType type = ParseType();
        std::optional<TValue> value;
        if (Accept(EToken::Equal)) value = ParseDefault();
        for (TParameter& parameter : std::span(parameters).subspan(first)) {
            parameter.Type = type;
            parameter.Default = value;
        }
    } while (Accept(EToken::Semicolon));
    Expect(EToken::RightParen, QStringLiteral("')'"));
    return parameters;
}

TSignature TParser::ParseSignature() {
    TSignature signature;
    const bool isFunction = Accept(EToken::Function);
    if (!isFunction) Expect(EToken::Procedure, QStringLiteral("procedure"));
    signature.Name = Expect(EToken::Identifier, QStringLiteral("函数名")).Text.toString();
    signature.Parameters = ParseParameters();
    if (isFunction) {
        Expect(EToken::Colon, QStringLiteral("':'"));
        signature.Result = ParseType();
    }
    if (!LooksAt(EToken::End)) Expect(EToken::Semicolon, QStringLiteral("';'"));
    return signature;
}

std::vector<TStatementPtr> TParser::ParseDeclarations() {
    std::vector<TStatementPtr> initial;
    for (;;) {
        if (Accept(EToken::Const))
            ParseConstants(initial);
        else if (Accept(EToken::Var))
            ParseVariables(initial);
        else
            return initial;
    }
}

void TParser::ParseConstants(std::vector<TStatementPtr>& initial) {
    do {
        Recover([&] {
            const TToken& name = Expect(EToken::Identifier, QStringLiteral("常量名"));
            Expect(EToken::Equal, QStringLiteral("'='"));
            initial.push_back(binder_.DeclareConstant(name, ParseExpression()));
        });
        Expect(EToken::Semicolon, QStringLiteral("';'"));
    } while (LooksAt(EToken::Identifier));
}

void TParser::ParseVariables(std::vector<TStatementPtr>& initial) {
    do {
        Recover([&] {
            std::vector<TToken> names;
            do {
                names.push_back(Expect(EToken::Identifier, QStringLiteral("变量名")));
            } while (Accept(EToken::Comma));
            Expect(EToken::Colon, QStringLiteral("':'"));
            const TType type = ParseVariableType();
            for (const TToken& name : names) {
                auto variable = binder_.DeclareVariable(name, type);
                if (names.size() == 1 && Accept(EToken::Equal))
                    initial.push_back(binder_.Assign(std::move(variable), ParseExpression()));
            }
        });
        Expect(EToken::Semicolon, QStringLiteral("';'"));
    } while (LooksAt(EToken::Identifier));
}

void TParser::ParseFunction() {
    const int offset = Peek().Offset;
    binder_.BeginFunction(ParseSignature(), offset);
    TStatementPtr body;
    if (!Accept(EToken::Forward)) {
        std::vector<TStatementPtr> initial = ParseDeclarations();
        body = ParseBlock(std::move(initial));
    }
    binder_.EndFunction(std::move(body));
    Expect(EToken::Semicolon, QStringLiteral("';'"));
}

std::shared_ptr<const TProgram> TParser::ParseProgram() {
    // Further errors would only mislead: "MA5：1" would also be an unknown name.
    if (!errors_.empty()) return nullptr;
    try {
        if (Accept(EToken::Program)) {
            Expect(EToken::Identifier, QStringLiteral("程序名"));
            Expect(EToken::Semicolon, QStringLiteral("';'"));
        }
        std::vector<TStatementPtr> initial = ParseDeclarations();
        while (LooksAt(EToken::Function) || LooksAt(EToken::Procedure)) {
            ParseFunction();
            std::ranges::move(ParseDeclarations(), std::back_inserter(initial));
        }
        TStatementPtr main = ParseBlock(std::move(initial));
        Expect(EToken::Dot, QStringLiteral("'.'"));
        // Pascal ignores text after the end. In a formula, it would be a statement that silently does
        // nothing.
        if (dialect_ == EDialect::Formula && !LooksAt(EToken::End))
            throw TCompileStop{QStringLiteral("end. 之后还有内容"), Peek().Offset};
        if (errors_.empty()) return binder_.Finish(std::move(main));
    } catch (const TCompileStop& error) {
        errors_.push_back(error);
    }
    return nullptr;
}

std::shared_ptr<const TProgram> TParser::ParseSingleExpression(const QString& result) {
    if (!errors_.empty()) return nullptr;
    try {
        const TToken target{EToken::Identifier, 0, result, {}};
        TStatementPtr main = binder_.Assign(binder_.Name(target), ParseExpression());
        if (!LooksAt(EToken::End)) StopAtToken(QStringLiteral("运算符"));
        if (errors_.empty()) return binder_.Finish(std::move(main));
    } catch (const TCompileStop& error) {
        errors_.push_back(error);
    }
    return nullptr;
}

// Statements

TStatementPtr TParser::ParseBlock(std::vector<TStatementPtr> before) {
    Expect(EToken::Begin, QStringLiteral("begin"));
    std::ranges::move(ParseStatements({EToken::EndWord}), std::back_inserter(before));
    Expect(EToken::EndWord, QStringLiteral("end"));
    return std::make_unique<TBlockStatement>(std::move(before));
}

std::vector<TStatementPtr> TParser::ParseStatements(std::initializer_list<EToken> ends) {
    std::vector<TStatementPtr> statements;
    const auto atEnd = [&] {
        return std::ranges::find(ends, Peek().Kind) != ends.end() || LooksAt(EToken::End);
    };
    while (!atEnd()) {
        if (Accept(EToken::Semicolon)) continue;
        Recover([&] {
            statements.push_back(ParseStatement());
            if (!atEnd() && !LooksAt(EToken::Semicolon)) StopAtToken(QStringLiteral("';'"));
        });
        // `Recover` stops at every "end". If this one closes nothing here, the loop would never finish.
        if (!atEnd() && !LooksAt(EToken::Semicolon)) StopAtToken(QStringLiteral("';'"));
    }
    return statements;
}

TStatementPtr TParser::ParseStatement() {
    const TNesting nesting(*this);
    const auto jump = [this](EFlow flow) -> TStatementPtr {
        const TToken& word = Take();
        if (flow != EFlow::Exit && loops_ == 0)
            throw TCompileStop{QStringLiteral("%1 只能用在循环中").arg(word.Text), word.Offset};
        return std::make_unique<TJumpStatement>(flow);
    };
    switch (Peek().Kind) {
        case EToken::Begin:
            return ParseBlock();
        case EToken::If:
            return ParseIf();
        case EToken::For:
            return ParseFor();
        case EToken::Case:
            return ParseCase();
        case EToken::Try:
            return ParseTry();
        case EToken::With:
            return ParseWith();
        case EToken::Break:
            return jump(EFlow::Break);
        case EToken::Continue:
            return jump(EFlow::Continue);
        case EToken::Exit:
            return jump(EFlow::Exit);
        case EToken::While: {
            Take();
            TExpressionPtr condition = binder_.Condition(ParseExpression());
            Expect(EToken::Do, QStringLiteral("do"));
            return std::make_unique<TWhileStatement>(std::move(condition), ParseLoopBody());
        }
        case EToken::Repeat: {
            Take();
            ++loops_;
            auto body = std::make_unique<TBlockStatement>(ParseStatements({EToken::Until}));
            --loops_;
            Expect(EToken::Until, QStringLiteral("until"));
            return std::make_unique<TRepeatStatement>(std::move(body), binder_.Condition(ParseExpression()));
        }
        case EToken::Semicolon:
        case EToken::EndWord:
        case EToken::Else:
            return std::make_unique<TBlockStatement>(std::vector<TStatementPtr>());  // an empty statement
        default:
            return ParseAssignmentOrCall();
    }
}

TStatementPtr TParser::ParseLoopBody() {
    ++loops_;
    TStatementPtr body = ParseStatement();
    --loops_;
    return body;
}

TStatementPtr TParser::ParseAssignmentOrCall() {
    const TToken& name = Peek();
    if (name.Kind != EToken::Identifier) StopAtToken(QStringLiteral("语句"));
    if (Peek(1).Kind == EToken::Assign) {
        if (auto result = binder_.OwnResult(name)) {
            Take();
            Take();
            return binder_.Assign(std::move(result), ParseExpression());
        }
    }
    TExpressionPtr expression = ParsePrimary();
    if (Accept(EToken::Assign)) return binder_.Assign(std::move(expression), ParseExpression());
    if (dynamic_cast<const TTarget*>(expression.get())) StopAtToken(QStringLiteral("':='"));
    return std::make_unique<TCallStatement>(std::move(expression));
}

TStatementPtr TParser::ParseIf() {
    Take();
    TExpressionPtr condition = binder_.Condition(ParseExpression());
    Expect(EToken::Then, QStringLiteral("then"));
    TStatementPtr then = ParseStatement();
    TStatementPtr otherwise = Accept(EToken::Else) ? ParseStatement() : nullptr;
    return std::make_unique<TIfStatement>(std::move(condition), std::move(then), std::move(otherwise));
}

TStatementPtr TParser::ParseFor() {
    Take();
    const TToken& name = Expect(EToken::Identifier, QStringLiteral("循环变量"));
    TExpressionPtr named = binder_.Name(name);
    if (!named) throw TCompileStop{QStringLiteral("此处需要变量"), name.Offset};
    auto variable = binder_.Target(binder_.Bound(std::move(named)));
    Expect(EToken::Assign, QStringLiteral("':='"));
    TExpressionPtr first = binder_.Bound(ParseExpression());
    const bool down = Accept(EToken::DownTo);
    if (!down) Expect(EToken::To, QStringLiteral("to"));
    TExpressionPtr last = binder_.Bound(ParseExpression());
    Expect(EToken::Do, QStringLiteral("do"));
    return std::make_unique<TForStatement>(std::move(variable), std::move(first), std::move(last), down,
                                           ParseLoopBody());
}

TStatementPtr TParser::ParseCase() {
    Take();
    TExpressionPtr selector = ParseExpression();
    Expect(EToken::Of, QStringLiteral("of"));
    std::vector<TCaseStatement::TBranch> branches;
    TStatementPtr otherwise;
    while (!LooksAt(EToken::EndWord) && !LooksAt(EToken::Else)) {
        TChoices labels = ParseChoices();
        Expect(EToken::Colon, QStringLiteral("':'"));
        branches.push_back({std::move(labels), ParseStatement()});
        if (!Accept(EToken::Semicolon)) break;
    }
    if (Accept(EToken::Else))
        otherwise = std::make_unique<TBlockStatement>(ParseStatements({EToken::EndWord}));
    Expect(EToken::EndWord, QStringLiteral("end"));
    return std::make_unique<TCaseStatement>(std::move(selector), std::move(branches), std::move(otherwise));
}

TStatementPtr TParser::ParseTry() {
    Take();
    auto body = std::make_unique<TBlockStatement>(ParseStatements({EToken::Except}));
    Expect(EToken::Except, QStringLiteral("except"));
    auto handler = std::make_unique<TBlockStatement>(ParseStatements({EToken::EndWord}));
    Expect(EToken::EndWord, QStringLiteral("end"));
    return std::make_unique<TTryStatement>(std::move(body), std::move(handler));
}

TStatementPtr TParser::ParseWith() {
    Take();
    int records = 0;
    do {
        binder_.OpenRecord(ParseExpression());
        ++records;
    } while (Accept(EToken::Comma));
    Expect(EToken::Do, QStringLiteral("do"));
    TStatementPtr body = ParseStatement();
    while (records-- > 0)
        binder_.CloseRecord();
    return body;
}

// Expressions

TExpressionPtr TParser::ParseExpression() {
    TExpressionPtr left = ParseSum();
    while (const TOperatorToken* found = FindOperator(Comparisons, Peek().Kind)) {
        const int offset = Take().Offset;
        if (found->Operator == EOperator::In && Accept(EToken::LeftBracket)) {
            left = binder_.Member(offset, std::move(left), ParseChoices());
            Expect(EToken::RightBracket, QStringLiteral("']'"));
        } else
            left = binder_.Binary(found->Operator, offset, std::move(left), ParseSum());
    }
    return left;
}

TExpressionPtr TParser::ParseSum() {
    TExpressionPtr left = ParseProduct();
    while (const TOperatorToken* found = FindOperator(Sums, Peek().Kind)) {
        const int offset = Take().Offset;
        left = binder_.Binary(found->Operator, offset, std::move(left), ParseProduct());
    }
    return left;
}

TExpressionPtr TParser::ParseProduct() {
    TExpressionPtr left = ParseFactor();
    while (const TOperatorToken* found = FindOperator(Products, Peek().Kind)) {
        const int offset = Take().Offset;
        left = binder_.Binary(found->Operator, offset, std::move(left), ParseFactor());
    }
    return left;
}

TExpressionPtr TParser::ParseFactor() {
    const TNesting nesting(*this);
    const int offset = Peek().Offset;
    if (Accept(EToken::Not)) return binder_.Unary(EOperator::Not, offset, ParseFactor());
    if (Accept(EToken::Minus)) return binder_.Unary(EOperator::Negate, offset, ParseFactor());
    if (Accept(EToken::Plus)) return ParseFactor();
    return ParsePrimary();
}

TExpressionPtr TParser::ParsePrimary() {
    const TToken& token = Peek();
    switch (token.Kind) {
        case EToken::Integer:
        case EToken::Float:
        case EToken::Text:
        case EToken::True:
        case EToken::False:
            Take();
            return ParsePostfix(binder_.Literal(token));
        case EToken::LeftParen: {
            Take();
            TExpressionPtr inner = ParseExpression();
            Expect(EToken::RightParen, QStringLiteral("')'"));
            return ParsePostfix(std::move(inner));
        }
        case EToken::Identifier: {
            Take();
            TExpressionPtr value = binder_.Name(token);
            return ParsePostfix(value ? std::move(value) : binder_.Call(token, ParseArguments()));
        }
        default:
            StopAtToken(QStringLiteral("表达式"));
    }
}

TExpressionPtr TParser::ParsePostfix(TExpressionPtr expression) {
    for (;;) {
        const int offset = Peek().Offset;
        if (Accept(EToken::LeftBracket)) {
            expression = binder_.Element(offset, std::move(expression), ParseExpression());
            Expect(EToken::RightBracket, QStringLiteral("']'"));
        } else if (LooksAt(EToken::Dot) && Peek(1).Kind == EToken::Identifier) {
            Take();
            expression = binder_.Field(std::move(expression), Take());
        } else
            return expression;
    }
}

std::vector<TExpressionPtr> TParser::ParseArguments() {
    std::vector<TExpressionPtr> arguments;
    if (!Accept(EToken::LeftParen) || Accept(EToken::RightParen)) return arguments;
    do {
        arguments.push_back(ParseExpression());
    } while (Accept(EToken::Comma));
    Expect(EToken::RightParen, QStringLiteral("')'"));
    return arguments;
}

TChoices TParser::ParseChoices() {
    std::vector<TChoices::TRange> ranges;
    do {
        TExpressionPtr first = ParseSum();
        ranges.push_back({std::move(first), Accept(EToken::DotDot) ? ParseSum() : nullptr});
    } while (Accept(EToken::Comma));
    return TChoices(std::move(ranges));
}

}  // namespace script
