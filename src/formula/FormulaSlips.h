#pragma once

#include <QStringList>

#include <optional>

namespace formula {

struct TFormulaSlip {
    QString Message;
    QString Position;  // "line:column", as in `TParseScript::GetErrorPos`
};

/// Finds likely mistakes in a formula that compiles. Only the editor calls this, so stored formulas keep
/// working.
///
/// - `C>O and C>REF(C,1)`: `and` binds tighter than comparisons, so this compares C with "O and C".
/// - `A:B*2; B:C;`: B is used above its definition, where it has the values of the previous run.
///
/// `parameters` are those of the formula, as "name=value".
std::optional<TFormulaSlip> FindSlip(const QString& formula, const QStringList& parameters);

}  // namespace formula
