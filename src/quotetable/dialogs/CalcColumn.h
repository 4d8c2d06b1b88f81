#pragma once

#include <QString>

class QWidget;

namespace quotetable {

class TPriceGlobalData;

/// Opens the window "计算公式编辑" for the formula of a calculated column. `cellText` has the formula in its
/// frame "=[" "]". Returns false and changes nothing if the user cancels.
bool EditCalcColFormula(const TPriceGlobalData& model, QString& cellText, QWidget* parent);

}  // namespace quotetable
