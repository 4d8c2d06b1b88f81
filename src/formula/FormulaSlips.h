#pragma once

#include <QStringList>

#include <optional>

namespace formula {

struct TFormulaSlip {
    QString Message;
    QString Position;  // "line:column", as TParseScript gives that of an error
};

/// Finds mistakes in a formula that compiles. Only the editor asks: stored formulas keep running.
///
/// - `C>O and C>REF(C,1)`: `and` binds tighter than comparisons, so this compares C with "O and C".
/// - `A:B*2; B:C;`: above its definition, B still has the values of the previous run.
///
/// `parameters` are those of the formula, as "name=value".
std::optional<TFormulaSlip> FindSlip(const QString& formula, const QStringList& parameters);

}  // namespace formula
