#pragma once

#include "script/Value.h"

namespace script {

enum class EToken : quint8 {
    End,
    Identifier,
    Integer,
    Float,
    Text,

    Plus,
    Minus,
    Star,
    Slash,
    Equal,
    NotEqual,
    Less,
    LessEqual,
    Greater,
    GreaterEqual,
    Assign,
    Colon,
    Semicolon,
    Comma,
    Dot,
    DotDot,
    LeftParen,
    RightParen,
    LeftBracket,
    RightBracket,

    And,
    Array,
    Begin,
    Break,
    Case,
    Const,
    Continue,
    Div,
    Do,
    DownTo,
    Else,
    EndWord,
    Except,
    Exit,
    False,
    For,
    Forward,
    Function,
    If,
    In,
    Is,
    Mod,
    Not,
    Of,
    Or,
    Procedure,
    Program,
    Repeat,
    Shl,
    Shr,
    Then,
    To,
    True,
    Try,
    Until,
    Var,
    While,
    With,
    Xor,
};

struct TToken {
    EToken Kind = EToken::End;
    int Offset = 0;
    QStringView Text;  // as written
    TValue Value;      // of a number or text literal
};

/// Ends the compilation of a statement. The parser continues after it.
struct TCompileStop {
    QString Message;
    int Offset;
};

/// Splits a program into tokens and skips the comments. The source must exist as long as the lexer.
class TLexer {
public:
    explicit TLexer(QStringView source) : source_(source) {}

    /// Throws TCompileStop at an error, such as an unknown character or an unclosed comment. The next call
    /// continues after it.
    TToken Next();

private:
    void SkipBlanksAndComments();
    bool LooksAt(QStringView text) const { return source_.sliced(position_).startsWith(text); }
    TToken NextWord();
    TToken NextNumber();
    TToken NextText();
    TToken NextSymbol();
    TToken Cut(EToken kind, qsizetype begin, TValue value = {}) const;

    QStringView source_;
    qsizetype position_ = 0;
};

/// Whether the text consists of letters of any language, "_" and digits, and doesn't begin with a digit.
bool IsIdentifier(QStringView text);

}  // namespace script
