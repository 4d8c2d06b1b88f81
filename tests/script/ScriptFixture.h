#pragma once

#include "script/Context.h"
#include "script/MathFunctions.h"

#include <gtest/gtest.h>

#include <cmath>
#include <ostream>

namespace script {

inline constexpr double NV = NoValue;

inline void PrintTo(const TSeries& series, std::ostream* out) {
    *out << "[ ";
    for (const double x : series.View())
        *out << (x == NV ? "NV" : std::to_string(x)) << ' ';
    *out << "]";
}

inline void PrintTo(const TValue& value, std::ostream* out) {
    if (value.IsNull()) {
        *out << "null";
    } else if (value.IsSeries()) {
        PrintTo(value.Series(), out);
    } else {
        *out << value.ToText().toStdString()
             << (value.IsInteger()  ? " (integer)"
                 : value.IsDouble() ? " (double)"
                                    : "");
    }
}

/// The variables that a test program can use.
using TVariables = std::vector<std::pair<QString, TValue>>;

inline std::shared_ptr<TLibrary> MakeFormulaLibrary(const TVariables& variables) {
    auto library = std::make_shared<TLibrary>();
    AddMathFunctions(*library);
    for (const auto& [name, value] : variables)
        library->AddVariable(name, value.IsSeries() ? EType::Array : EType::Variant);
    return library;
}

/// Runs a formula program. Returns the value of `result`, or the error as "line:column message".
inline TValue RunStatements(const QString& statements, const TVariables& variables = {}) {
    const auto library = MakeFormulaLibrary(variables);
    library->AddVariable(QStringLiteral("result"), EType::Variant);
    const QString source = QStringLiteral("begin ") + statements + QStringLiteral(" end.");
    const auto describe = [&](int offset, const QString& message) {
        const auto [line, column] = LineAndColumn(source, offset);
        return QStringLiteral("%1:%2 %3").arg(line).arg(column - 6).arg(message);
    };
    const TCompileResult compiled = Compile(source, library, EDialect::Formula);
    if (!compiled.Program) return describe(compiled.Errors.front().Offset, compiled.Errors.front().Message);
    TContext context(compiled.Program);
    for (const auto& [name, value] : variables)
        *context.FindVariable(name) = value;
    if (!context.Run()) return describe(context.LastError()->Offset, context.LastError()->Message);
    return *context.FindVariable(u"result");
}

inline TValue Evaluate(const QString& expression, const TVariables& variables = {}) {
    return RunStatements(QStringLiteral("result := ") + expression, variables);
}

}  // namespace script
