#pragma once

#include "script/Library.h"

namespace script {

/// The two languages. Formula: all names come from the library, types can be mixed, and there are series.
/// Trading: a program declares its variables and functions with their types, and there are no series.
enum class EDialect { Formula, Trading };

struct TCompileError {
    QString Message;
    int Offset = 0;  // characters from the beginning of the source
    int Line = 1;    // both from 1
    int Column = 1;
    QString LineText;
};

/// A compiled program. It never changes, so any number of contexts on any threads can run it at once.
class TProgram;

struct TCompileResult {
    std::shared_ptr<const TProgram> Program;  // null when there are errors
    std::vector<TCompileError> Errors;
};

/// Compiles a program. Nesting and length are limited, so any text gives a program or errors.
TCompileResult Compile(const QString& source, std::shared_ptr<const TLibrary> library, EDialect dialect);

/// Compiles a single expression. Each run stores its value in `result`, a variable of the library.
TCompileResult CompileExpression(const QString& expression, std::shared_ptr<const TLibrary> library,
                                 const QString& result);

/// Returns line and column of a character, both from 1. Lines end with CR LF, CR or LF.
std::pair<int, int> LineAndColumn(QStringView text, qsizetype offset);

}  // namespace script
