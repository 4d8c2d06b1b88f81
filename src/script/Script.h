#pragma once

#include "script/Library.h"

namespace script {

/// Formula: every name comes from the library, values of any type mix, series are allowed. Trading: a program
/// declares its variables and functions and keeps to their types; there are no series.
enum class EDialect { Formula, Trading };

struct TCompileError {
    QString Message;
    int Offset = 0;  // characters from the beginning of the source
    int Line = 1;    // both from 1
    int Column = 1;
    QString LineText;
};

/// A compiled program. It never changes, so any number of contexts, on any threads, may run it at once.
class TProgram;

struct TCompileResult {
    std::shared_ptr<const TProgram> Program;  // null when there are errors
    std::vector<TCompileError> Errors;
};

/// Any text gives a program or errors; nesting and length are limited.
TCompileResult Compile(const QString& source, std::shared_ptr<const TLibrary> library, EDialect dialect);

/// One expression and nothing else. Each run leaves its value in `result`, a variable of the library.
TCompileResult CompileExpression(const QString& expression, std::shared_ptr<const TLibrary> library,
                                 const QString& result);

/// Line and column, both from 1, of a character. CR LF, CR and LF each end a line.
std::pair<int, int> LineAndColumn(QStringView text, qsizetype offset);

}  // namespace script
