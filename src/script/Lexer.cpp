#include "script/Lexer.h"

#include <algorithm>
#include <array>

namespace script {

namespace {

struct TSpelling {
    QStringView Text;
    EToken Kind;
};

// Longer symbols first, as the first match counts.
constexpr std::array Symbols{
    TSpelling{u":=", EToken::Assign},     TSpelling{u"<>", EToken::NotEqual},
    TSpelling{u"<=", EToken::LessEqual},  TSpelling{u">=", EToken::GreaterEqual},
    TSpelling{u"..", EToken::DotDot},     TSpelling{u"+", EToken::Plus},
    TSpelling{u"-", EToken::Minus},       TSpelling{u"*", EToken::Star},
    TSpelling{u"/", EToken::Slash},       TSpelling{u"=", EToken::Equal},
    TSpelling{u"<", EToken::Less},        TSpelling{u">", EToken::Greater},
    TSpelling{u":", EToken::Colon},       TSpelling{u";", EToken::Semicolon},
    TSpelling{u",", EToken::Comma},       TSpelling{u".", EToken::Dot},
    TSpelling{u"(", EToken::LeftParen},   TSpelling{u")", EToken::RightParen},
    TSpelling{u"[", EToken::LeftBracket}, TSpelling{u"]", EToken::RightBracket},
};

// In alphabetical order, for the binary search.
constexpr std::array Words{
    TSpelling{u"and", EToken::And},
    TSpelling{u"array", EToken::Array},
    TSpelling{u"begin", EToken::Begin},
    TSpelling{u"break", EToken::Break},
    TSpelling{u"case", EToken::Case},
    TSpelling{u"const", EToken::Const},
    TSpelling{u"continue", EToken::Continue},
    TSpelling{u"div", EToken::Div},
    TSpelling{u"do", EToken::Do},
    TSpelling{u"downto", EToken::DownTo},
    TSpelling{u"else", EToken::Else},
    TSpelling{u"end", EToken::EndWord},
    TSpelling{u"except", EToken::Except},
    TSpelling{u"exit", EToken::Exit},
    TSpelling{u"false", EToken::False},
    TSpelling{u"for", EToken::For},
    TSpelling{u"forward", EToken::Forward},
    TSpelling{u"function", EToken::Function},
    TSpelling{u"if", EToken::If},
    TSpelling{u"in", EToken::In},
    TSpelling{u"is", EToken::Is},
    TSpelling{u"mod", EToken::Mod},
    TSpelling{u"not", EToken::Not},
    TSpelling{u"of", EToken::Of},
    TSpelling{u"or", EToken::Or},
    TSpelling{u"procedure", EToken::Procedure},
    TSpelling{u"program", EToken::Program},
    TSpelling{u"repeat", EToken::Repeat},
    TSpelling{u"shl", EToken::Shl},
    TSpelling{u"shr", EToken::Shr},
    TSpelling{u"then", EToken::Then},
    TSpelling{u"to", EToken::To},
    TSpelling{u"true", EToken::True},
    TSpelling{u"try", EToken::Try},
    TSpelling{u"until", EToken::Until},
    TSpelling{u"var", EToken::Var},
    TSpelling{u"while", EToken::While},
    TSpelling{u"with", EToken::With},
    TSpelling{u"xor", EToken::Xor},
};

bool IsDigit(QChar character) {
    return character >= u'0' && character <= u'9';
}

bool IsHexDigit(QChar character) {
    const QChar lower = character.toLower();
    return IsDigit(character) || (lower >= u'a' && lower <= u'f');
}

bool IsIdentifierStart(QChar character) {
    return character == u'_' || character.isLetter();
}

bool IsIdentifierPart(QChar character) {
    return IsIdentifierStart(character) || IsDigit(character);
}

}  // namespace

bool IsIdentifier(QStringView text) {
    return !text.isEmpty() && IsIdentifierStart(text.front()) && std::ranges::all_of(text, IsIdentifierPart);
}

TToken TLexer::Next() {
    SkipBlanksAndComments();
    if (position_ == source_.size()) return Cut(EToken::End, position_);
    const QChar first = source_[position_];
    if (IsIdentifierStart(first)) return NextWord();
    if (IsDigit(first) || first == u'$') return NextNumber();
    if (first == u'\'' || first == u'#') return NextText();
    return NextSymbol();
}

void TLexer::SkipBlanksAndComments() {
    const auto skipComment = [this](QStringView begin, QStringView end) {
        const qsizetype from = position_;
        const qsizetype found = source_.indexOf(end, from + begin.size());  // "(*)" doesn't end one
        position_ = found < 0 ? source_.size() : found + end.size();
        if (found < 0) throw TCompileStop{QStringLiteral("注释缺少结束的 %1").arg(end), int(from)};
    };
    while (position_ < source_.size()) {
        if (source_[position_].isSpace() || source_[position_] < u' ')
            ++position_;
        else if (LooksAt(u"//"))
            while (position_ < source_.size() && source_[position_] != u'\r' && source_[position_] != u'\n')
                ++position_;
        else if (LooksAt(u"{"))
            skipComment(u"{", u"}");
        else if (LooksAt(u"(*"))
            skipComment(u"(*", u"*)");
        else
            return;
    }
}

TToken TLexer::Cut(EToken kind, qsizetype begin, TValue value) const {
    return {kind, int(begin), source_.sliced(begin, position_ - begin), std::move(value)};
}

TToken TLexer::NextWord() {
    const qsizetype begin = position_;
    while (position_ < source_.size() && IsIdentifierPart(source_[position_]))
        ++position_;
    const QStringView word = source_.sliced(begin, position_ - begin);
    const auto found = std::ranges::lower_bound(
        Words, word, [](QStringView a, QStringView b) { return a.compare(b, Qt::CaseInsensitive) < 0; },
        &TSpelling::Text);
    const bool isKeyword = found != Words.end() && found->Text.compare(word, Qt::CaseInsensitive) == 0;
    return Cut(isKeyword ? found->Kind : EToken::Identifier, begin);
}

TToken TLexer::NextNumber() {
    const qsizetype begin = position_;
    const auto skip = [this](auto isPart) {
        while (position_ < source_.size() && isPart(source_[position_]))
            ++position_;
    };
    const auto digitAt = [this](qsizetype index) {
        return index < source_.size() && IsDigit(source_[index]);
    };

    if (source_[begin] == u'$') {
        ++position_;
        skip(IsHexDigit);
    } else {
        skip(IsDigit);
        bool isFloat = false;
        if (LooksAt(u".") && digitAt(position_ + 1)) {
            isFloat = true;
            ++position_;
            skip(IsDigit);
        }
        if (position_ < source_.size() && source_[position_].toLower() == u'e') {
            const bool hasSign = position_ + 1 < source_.size() &&
                                 (source_[position_ + 1] == u'+' || source_[position_ + 1] == u'-');
            if (digitAt(position_ + (hasSign ? 2 : 1))) {
                isFloat = true;
                position_ += hasSign ? 2 : 1;
                skip(IsDigit);
            }
        }
        const QStringView text = source_.sliced(begin, position_ - begin);
        if (isFloat || !TextToInteger(text)) {
            if (const auto value = TextToDouble(text)) return Cut(EToken::Float, begin, *value);
            throw TCompileStop{QStringLiteral("数值太大"), int(begin)};
        }
    }
    const auto value = TextToInteger(source_.sliced(begin, position_ - begin));
    if (!value) throw TCompileStop{QStringLiteral("数值格式错误"), int(begin)};
    return Cut(EToken::Integer, begin, *value);
}

/// Quoted parts and character codes without a gap between them are one text: 'a'#13#10'b'.
TToken TLexer::NextText() {
    const qsizetype begin = position_;
    QString text;
    while (position_ < source_.size()) {
        if (source_[position_] == u'#') {
            const qsizetype digits = ++position_;
            while (position_ < source_.size() && IsDigit(source_[position_]))
                ++position_;
            const auto code = TextToInteger(source_.sliced(digits, position_ - digits));
            if (!code || *code > 0xFFFF) throw TCompileStop{QStringLiteral("字符代码错误"), int(digits - 1)};
            text += QChar(char16_t(*code));
        } else if (source_[position_] == u'\'') {
            if (position_ > begin && source_[position_ - 1] == u'\'') text += u'\'';  // '' is one quote
            const qsizetype inner = ++position_;
            while (position_ < source_.size() && source_[position_] != u'\'' && source_[position_] != u'\r' &&
                   source_[position_] != u'\n')
                ++position_;
            text += source_.sliced(inner, position_ - inner);
            if (!LooksAt(u"'")) throw TCompileStop{QStringLiteral("文字缺少结束引号"), int(begin)};
            ++position_;
        } else
            break;
    }
    return Cut(EToken::Text, begin, text);
}

TToken TLexer::NextSymbol() {
    const qsizetype begin = position_;
    for (const TSpelling& symbol : Symbols) {
        if (!LooksAt(symbol.Text)) continue;
        position_ += symbol.Text.size();
        return Cut(symbol.Kind, begin);
    }
    ++position_;
    const QChar character = source_[begin];
    QString message = QStringLiteral("无法识别的字符“%1”").arg(character);
    // Chinese input methods type these in place of the ASCII characters, and they look alike.
    constexpr char16_t FirstFullWidth = u'！', LastFullWidth = u'～', FullWidthShift = u'！' - u'!';
    if (character >= FirstFullWidth && character <= LastFullWidth)
        message += QStringLiteral("，请改为半角的“%1”").arg(QChar(character.unicode() - FullWidthShift));
    throw TCompileStop{message, int(begin)};
}

}  // namespace script
