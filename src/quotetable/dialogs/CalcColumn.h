#pragma once

#include <QString>

class QWidget;

namespace quotetable {

class TPriceGlobalData;

/// "计算公式编辑": the formula of a calculated column. A cell holds it as "=[" formula "]". False, and
/// nothing changed, when the user cancelled.
bool EditCalcColFormula(const TPriceGlobalData& model, QString& cellText, QWidget* parent);

}  // namespace quotetable
