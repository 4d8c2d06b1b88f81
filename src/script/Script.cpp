#include "script/Script.h"

#include "script/Parser.h"

#include <algorithm>

namespace script {

std::pair<int, int> LineAndColumn(QStringView text, qsizetype offset) {
    int line = 1;
    qsizetype lineStart = 0;
    for (qsizetype i = 0; i < std::min(offset, text.size()); ++i) {
        const bool endsLine = text[i] == u'\n' || (text[i] == u'\r' && !text.sliced(i + 1).startsWith(u'\n'));
        if (!endsLine) continue;
        ++line;
        lineStart = i + 1;
    }
    return {line, int(offset - lineStart) + 1};
}

namespace {

TCompileResult MakeResult(const QString& source, std::shared_ptr<const TProgram> program,
                          const std::vector<TCompileStop>& errors) {
    TCompileResult result{std::move(program), {}};
    for (const TCompileStop& error : errors) {
        const auto [line, column] = LineAndColumn(source, error.Offset);
        const qsizetype begin = error.Offset - column + 1;
        qsizetype end = begin;
        while (end < source.size() && source[end] != u'\r' && source[end] != u'\n')
            ++end;
        result.Errors.push_back(
            {error.Message, error.Offset, line, column, source.sliced(begin, end - begin)});
    }
    std::ranges::stable_sort(result.Errors, {}, &TCompileError::Offset);
    return result;
}

}  // namespace

TCompileResult Compile(const QString& source, std::shared_ptr<const TLibrary> library, EDialect dialect) {
    TParser parser(source, std::move(library), dialect);
    auto program = parser.ParseProgram();
    return MakeResult(source, std::move(program), parser.Errors());
}

TCompileResult CompileExpression(const QString& expression, std::shared_ptr<const TLibrary> library,
                                 const QString& result) {
    TParser parser(expression, std::move(library), EDialect::Formula);
    auto program = parser.ParseSingleExpression(result);
    return MakeResult(expression, std::move(program), parser.Errors());
}

}  // namespace script
