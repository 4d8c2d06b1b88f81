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

TCompileResult Compile(const QString& source, std::shared_ptr<const TLibrary> library, EDialect dialect) {
    TParser parser(source, std::move(library), dialect);
    TCompileResult result{parser.ParseProgram(), {}};
    for (const TCompileStop& error : parser.Errors()) {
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

TCompileResult CompileExpression(const QString& expression, std::shared_ptr<const TLibrary> library,
                                 const QString& result) {
    // The brackets keep statements out, and the new line ends a comment.
    const QString source = QStringLiteral("begin %1 := (%2\n) end.").arg(result, expression);
    return Compile(source, std::move(library), EDialect::Formula);
}

}  // namespace script
