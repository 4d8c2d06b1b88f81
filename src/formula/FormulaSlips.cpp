#include "formula/FormulaSlips.h"

#include "formula/Translator.h"
#include "script/Lexer.h"
#include "script/Script.h"

#include <map>
#include <span>

namespace formula {

namespace {

using script::EToken;
using script::TToken;

/// Finds a comparison next to another one, or to `and`, `or`, `xor` or `not`, inside the same brackets.
const TToken* FindLooseComparison(std::span<const TToken> expression) {
    struct TOperators {
        bool Comparison = false, Logic = false;
    };
    std::vector<TOperators> open(1);
    for (const TToken& token : expression) {
        switch (token.Kind) {
            case EToken::LeftParen:
            case EToken::LeftBracket:
                open.emplace_back();
                break;
            case EToken::RightParen:
            case EToken::RightBracket:
                if (open.size() > 1) open.pop_back();
                break;
            case EToken::And:
            case EToken::Or:
            case EToken::Xor:
            case EToken::Not:
                open.back().Logic = true;
                break;
            case EToken::Equal:
            case EToken::NotEqual:
            case EToken::Less:
            case EToken::LessEqual:
            case EToken::Greater:
            case EToken::GreaterEqual:
                if (open.back().Comparison) return &token;
                open.back().Comparison = true;
                break;
            case EToken::Comma:
            case EToken::Assign:
            case EToken::Then:
            case EToken::Do:
            case EToken::Else:
                open.back() = {};
                break;
            default:
                break;
        }
        if (open.back().Comparison && open.back().Logic) return &token;
    }
    return nullptr;
}

/// Returns the tokens up to the next semicolon; none at the end of the text.
std::vector<TToken> NextStatement(script::TLexer& lexer) {
    std::vector<TToken> tokens;
    for (;;) {
        try {
            const TToken token = lexer.Next();
            if (token.Kind == EToken::End || (token.Kind == EToken::Semicolon && !tokens.empty()))
                return tokens;
            if (token.Kind != EToken::Semicolon) tokens.push_back(token);
        } catch (const script::TCompileStop&) {
            // Some attributes of lines are no valid tokens for the script engine.
        }
    }
}

}  // namespace

std::optional<TFormulaSlip> FindSlip(const QString& formula, const QStringList& parameters) {
    QString text = formula.toLower();
    BlankComments(text);
    constexpr int Known = -1;
    std::map<QString, int> firstUses;
    for (const QString& parameter : parameters)
        firstUses.emplace(parameter.section(u'=', 0, 0).trimmed().toLower(), Known);

    const auto slip = [&formula](const QString& message, int offset) {
        const auto [line, column] = script::LineAndColumn(formula, offset);
        return TFormulaSlip{message, QStringLiteral("%1:%2").arg(line).arg(column)};
    };

    script::TLexer lexer(text);
    for (auto tokens = NextStatement(lexer); !tokens.empty(); tokens = NextStatement(lexer)) {
        const bool isDefinition = tokens.size() > 1 && tokens[0].Kind == EToken::Identifier &&
                                  (tokens[1].Kind == EToken::Colon || tokens[1].Kind == EToken::Assign);
        const std::span expression = std::span<const TToken>(tokens).subspan(isDefinition ? 2 : 0);
        if (const TToken* const token = FindLooseComparison(expression))
            return slip(
                QStringLiteral("and、or、not 和别的比较旁边的比较都要加括号，例如 (C>O) and (C>REF(C,1))"),
                token->Offset);
        for (const TToken& token : expression)
            if (token.Kind == EToken::Identifier) firstUses.emplace(token.Text.toString(), token.Offset);
        if (!isDefinition) continue;
        const QString name = tokens[0].Text.toString();
        const auto [use, isUnused] = firstUses.emplace(name, Known);
        if (!isUnused && use->second != Known)
            return slip(QStringLiteral("“%1”在它的定义之前使用").arg(name), use->second);
        use->second = Known;
    }
    return {};
}

}  // namespace formula
