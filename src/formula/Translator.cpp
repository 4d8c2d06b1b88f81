#include "formula/Translator.h"

#include "formula/ColorNames.h"
#include "formula/FormulaLibrary.h"
#include "formula/ParseScript.h"

#include "script/Lexer.h"

#include <algorithm>
#include <array>

namespace formula {

namespace {

/// Names that a formula may not define. Some of them have no meaning yet.
constexpr std::array<QStringView, 18> ReservedNames{
    u"close",       u"c",   u"open", u"o",       u"high",     u"h",   u"low", u"l",         u"accept",
    u"acceptmoney", u"vol", u"hold", u"avprice", u"buyprice", u"avg", u"bp",  u"sellprice", u"sp"};

constexpr std::pair<QStringView, int> LineTypeAttributes[]{
    {u"colorstick", LineTypeColorStick},
    {u"volstick", LineTypeVolumeStick},
    {u"pointdot", LineTypeDots},
    {u"linestick", LineTypeLineStick},
    {u"line", LineTypeLine},
};

bool IsLineBreak(QChar character) {
    return character == u'\r' || character == u'\n';
}

/// Whether the character may follow an attribute.
bool IsDelimiter(QChar character) {
    return character <= u' ' || character == u',';
}

/// Returns the position after the closing quote of the text that begins at `i`, or the end of its line.
qsizetype EndOfQuote(QStringView text, qsizetype i) {
    for (++i; i < text.size() && !IsLineBreak(text[i]); ++i)
        if (text[i] == u'\'') return i + 1;
    return i;
}

/// The length of the comment at the start of the text; 0 if there is none. An unclosed comment extends to the
/// end.
qsizetype CommentLength(QStringView text) {
    const auto until = [text](QStringView end, qsizetype from) {
        const qsizetype found = text.indexOf(end, from);
        return found < 0 ? text.size() : found + end.size();
    };
    if (text.startsWith(u"//")) return std::ranges::find_if(text, IsLineBreak) - text.begin();
    if (text.startsWith(u"{")) return until(u"}", 1);
    if (text.startsWith(u"(*")) return until(u"*)", 2);
    return 0;
}

/// How many blocks a statement opens, minus those that it closes.
int BlockDepthChange(QStringView statement) {
    script::TLexer lexer(statement);
    int depth = 0;
    for (;;) {
        try {
            switch (lexer.Next().Kind) {
                case script::EToken::Begin:
                case script::EToken::Case:
                case script::EToken::Repeat:
                case script::EToken::Try:
                    ++depth;
                    break;
                case script::EToken::EndWord:
                case script::EToken::Until:
                    --depth;
                    break;
                case script::EToken::End:
                    return depth;
                default:
                    break;
            }
        } catch (const script::TCompileStop&) {
            // The script compiler will report this error.
        }
    }
}

/// Converts each character by itself, so that all positions stay the same.
QString ToLowerInPlace(QString text) {
    for (QChar& character : text)
        character = character.toLower();
    return text;
}

}  // namespace

void BlankComments(QString& formula) {
    for (qsizetype i = 0; i < formula.size();) {
        if (formula[i] == u'\'') {
            i = EndOfQuote(formula, i);
            continue;
        }
        const qsizetype end = i + CommentLength(QStringView(formula).sliced(i));
        if (end == i) ++i;
        for (; i < end; ++i)
            if (formula[i] >= u' ') formula[i] = u'\t';
    }
}

void TMappedText::AppendPiece(QStringView piece, qsizetype offset) {
    pieces_.push_back({text_.size(), offset, true});
    text_ += piece;
}

void TMappedText::AppendWords(QStringView words, qsizetype offset) {
    pieces_.push_back({text_.size(), offset, false});
    text_ += words;
}

qsizetype TMappedText::FormulaOffset(qsizetype offset) const {
    const auto behind = std::ranges::upper_bound(pieces_, offset, {}, &TPiece::Begin);
    if (behind == pieces_.begin()) return -1;
    const TPiece& piece = *std::prev(behind);
    return piece.IsPiece ? piece.Offset + offset - piece.Begin : piece.Offset;
}

TTranslator::TTranslator(const QString& formula, const QStringList& aliases, const QStringList& seriesInputs)
    : formula_(formula),
      text_(ToLowerInPlace(formula)),
      library_(std::make_shared<script::TLibrary>(FormulaLibrary())) {
    for (const QString& alias : aliases)
        library_->AddVariable(alias.section(u'=', 0, 0).trimmed(), script::EType::Array);
    for (const QString& name : seriesInputs)
        if (!name.trimmed().isEmpty()) library_->AddVariable(name.trimmed(), script::EType::Array);
}

void TTranslator::Translate(const QStringList& parameters) {
    BlankComments(text_);
    const std::vector<TRange> statements = CutStatements();
    if (statements.empty()) throw TTranslationError{QStringLiteral("公式没有语句"), 0};

    // The statements are translated first, so that their names take precedence over parameters of the same
    // name.
    program_.AppendWords(u"begin\n", -1);
    QStringList names;
    for (const QString& parameter : parameters)
        names += parameter.section(u'=', 0, 0).trimmed();
    names.removeAll(QString());
    for (const QString& name : names)
        program_.AppendWords(QStringLiteral("%1 := GetParam('%1');\n").arg(name), -1);
    for (const TRange& statement : statements)
        TranslateStatement(statement);
    for (const QString& name : names)
        library_->AddVariable(name, script::EType::Integer);
    program_.AppendWords(u"end.", statements.back().End);
}

qsizetype TTranslator::FindOutsideQuotes(TRange range, QChar character) const {
    for (qsizetype i = range.Begin; i < range.End;) {
        if (text_[i] == character) return i;
        i = text_[i] == u'\'' ? EndOfQuote(text_, i) : i + 1;
    }
    return range.End;
}

TTranslator::TRange TTranslator::Trimmed(TRange range) const {
    while (!range.IsEmpty() && text_[range.Begin] <= u' ')
        ++range.Begin;
    while (!range.IsEmpty() && text_[range.End - 1] <= u' ')
        --range.End;
    return range;
}

std::vector<TTranslator::TRange> TTranslator::CutStatements() const {
    std::vector<TRange> statements;
    for (qsizetype begin = 0; begin < text_.size();) {
        const qsizetype end = FindOutsideQuotes({begin, text_.size()}, u';');
        const TRange statement = Trimmed({begin, end});
        if (!statement.IsEmpty()) statements.push_back(statement);
        begin = end + 1;
    }
    return statements;
}

void TTranslator::TranslateStatement(TRange statement) {
    const qsizetype colon = FindOutsideQuotes(statement, u':');
    const TRange name = Trimmed({statement.Begin, colon});
    const bool isDefinition = colon < statement.End && script::IsIdentifier(View(name));
    const bool isAssignment =
        isDefinition && View(statement).sliced(colon - statement.Begin).startsWith(u":=");
    if (isDefinition && !isAssignment && blockDepth_ == 0) {
        TranslateDefinition(name, Trimmed({colon + 1, statement.End}));
        return;
    }
    // Inside begin … end, a line that was defined before may be assigned again.
    const bool changes = blockDepth_ > 0 && defined_.contains(View(name).toString());
    if (isAssignment && !changes) DefineName(name);
    if (!isDefinition) CheckDrawnName(statement);
    if (!isDefinition && View(statement).contains(u"stickline(")) TakeColor(statement);
    blockDepth_ += BlockDepthChange(View(statement));
    // The names of drawn lines stay in lower case, in which settings files have them.
    if (View(statement).contains(u"drawtext(")) RestoreQuotes(statement);
    program_.AppendPiece(View(statement), statement.Begin);
    program_.AppendWords(u";\n", statement.End);
}

void TTranslator::TranslateDefinition(TRange name, TRange expression) {
    DefineName(name);
    TFormulaRun::TOutput output{View(name).toString()};
    TLookPlaces look;
    look.Line = output.Name;
    look.End = expression.End;
    for (const auto& [word, type] : LineTypeAttributes)
        if (const auto attribute = TakeAttribute(expression, word, false)) {
            output.LineType = type;
            look.Types.push_back(attribute->Place);
        }
    if (const auto scale = TakeAttribute(expression, u"doubley", false)) {
        output.LineType += SecondScale;
        look.SecondScale = scale->Place;
    }
    if (const auto width = TakeAttribute(expression, u"pensize", true)) {
        look.Width = width->Place;
        bool ok = false;
        const int value = width->Value.toInt(&ok, 16);
        output.LineWidth = ok ? value : 1;
    }
    const bool showsPeriod = TakeAttribute(expression, u"maname", false).has_value();
    output.Color = TakeColor(expression, &look).value_or(-1);
    outputs_.push_back(output);
    looks_.push_back(look);

    program_.AppendPiece(View(name), name.Begin);
    program_.AppendWords(u":=", name.End);
    program_.AppendPiece(View(expression), expression.Begin);
    program_.AppendWords(u";\n", expression.End);
    if (showsPeriod) AppendNameChange(name, expression);
}

void TTranslator::DefineName(TRange name) {
    const QString text = View(name).toString();
    if (std::ranges::find(ReservedNames, QStringView(text)) != ReservedNames.end() ||
        !library_->AddVariable(text, script::EType::Array))
        RefuseName(name);
    defined_.insert(text);
}

void TTranslator::RefuseName(TRange name) const {
    throw TTranslationError{QStringLiteral("非法变量名\"%1\"，该变量名为保留字！").arg(View(name)),
                            name.Begin};
}

void TTranslator::CheckDrawnName(TRange statement) {
    if (!View(statement).contains(DrawLineCall) && !View(statement).contains(u"drawkline(")) return;
    const qsizetype open = text_.indexOf(u'\'', statement.Begin);
    if (open < 0 || open >= statement.End) return;
    const TRange name = Trimmed({open + 1, std::min(text_.indexOf(u'\'', open + 1), statement.End)});
    if (name.IsEmpty()) return;
    const auto* entry = library_->Find(View(name));
    if (entry && std::holds_alternative<script::TLibrary::TConstant>(entry->Item)) RefuseName(name);
    RememberCall(View(name).toString(), statement);
}

void TTranslator::RestoreQuotes(TRange statement) {
    for (qsizetype i = statement.Begin; (i = FindOutsideQuotes({i, statement.End}, u'\'')) < statement.End;) {
        const qsizetype end = std::min(EndOfQuote(text_, i), statement.End);
        for (; i < end; ++i)
            text_[i] = formula_[i];
    }
}

void TTranslator::RememberCall(const QString& name, TRange statement) {
    const qsizetype open = text_.indexOf(u'(', statement.Begin);
    std::vector<TLookPlaces::TPlace> arguments;
    int depth = 0;
    qsizetype begin = open + 1;
    for (qsizetype i = open; i >= 0 && i < statement.End;) {
        depth += text_[i] == u'(' ? 1 : text_[i] == u')' ? -1 : 0;
        if (depth == 0 || (depth == 1 && text_[i] == u',')) {
            const TRange argument = Trimmed({begin, i});
            arguments.push_back({argument.Begin, argument.Begin, argument.End});
            begin = i + 1;
        }
        if (depth == 0) break;
        i = text_[i] == u'\'' ? EndOfQuote(text_, i) : i + 1;
    }
    TLookPlaces look;
    look.Line = name;
    look.IsCall = true;
    if (View(statement).contains(DrawLineCall) && arguments.size() == 5) {
        look.Color = arguments[2];
        look.Width = arguments[3];
        look.Types = {arguments[4]};
    } else if (arguments.size() == 2) {
        look.Types = {arguments[1]};
    }
    looks_.push_back(look);
}

std::optional<TTranslator::TAttribute> TTranslator::TakeAttribute(TRange expression, QStringView word,
                                                                  bool hasValue) {
    int depth = 0;
    for (qsizetype i = expression.Begin; i < expression.End;) {
        if (text_[i] == u'\'') {
            i = EndOfQuote(text_, i);
            continue;
        }
        depth += text_[i] == u'(' ? 1 : text_[i] == u')' ? -1 : 0;
        const qsizetype begin = i++;
        if (depth != 0 || !View({begin, expression.End}).startsWith(word)) continue;

        // An attribute follows a comma or, after a complete expression, only a blank.
        const qsizetype previous = Trimmed({expression.Begin, begin}).End - 1;
        if (previous < expression.Begin) continue;
        const bool followsComma = text_[previous] == u',';
        const bool followsBlank = previous < begin - 1 && !QStringView(u"+-*/=<>(").contains(text_[previous]);
        if (!followsComma && !followsBlank) continue;

        const qsizetype value = begin + word.size();
        qsizetype end = value;
        while (end < expression.End && !IsDelimiter(text_[end]))
            ++end;
        if (!hasValue && end > value) continue;
        const qsizetype from = followsComma ? previous : begin;
        const TAttribute attribute{View({value, end}).toString(), value, {from, begin, end}};
        std::fill(text_.begin() + from, text_.begin() + end, u' ');
        return attribute;
    }
    return std::nullopt;
}

std::optional<int> TTranslator::TakeColor(TRange expression, TLookPlaces* look) {
    const auto attribute = TakeAttribute(expression, u"color", true);
    if (!attribute) return std::nullopt;
    if (look) look->Color = attribute->Place;
    bool ok = false;
    const auto hex = qint32(attribute->Value.toUInt(&ok, 16));
    if (ok && hex >= 0) return hex;
    if (const auto color = TextToColor(attribute->Value)) return *color;
    QString message = QStringLiteral("颜色:%1 设置错误！").arg(attribute->Value);
    if (const auto color = TextToColor(QStringLiteral("cl") + attribute->Value))
        message += QStringLiteral("请写成 COLOR%1").arg(ColorToText(*color));
    throw TTranslationError{message, attribute->Offset};
}

void TTranslator::AppendNameChange(TRange name, TRange expression) {
    const qsizetype open = View(expression).indexOf(u"ma(");
    if (open < 0) return;
    qsizetype comma = -1;
    int depth = 0;
    for (qsizetype i = expression.Begin + open + 2; i < expression.End;) {
        if (text_[i] == u',') comma = i;
        depth += text_[i] == u'(' ? 1 : text_[i] == u')' ? -1 : 0;
        if (depth == 0) {
            if (comma < 0) return;
            const TRange period = Trimmed({comma + 1, i});
            program_.AppendWords(QStringLiteral("changeshowname('%1','ma'+inttostr(").arg(View(name)),
                                 period.Begin);
            program_.AppendPiece(View(period), period.Begin);
            program_.AppendWords(u"));\n", period.End);
            return;
        }
        i = text_[i] == u'\'' ? EndOfQuote(text_, i) : i + 1;
    }
    // If the brackets aren't closed, the script compiler reports it.
}

}  // namespace formula
