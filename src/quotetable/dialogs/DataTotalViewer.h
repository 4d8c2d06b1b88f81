#pragma once

class QWidget;

namespace quotetable {

class TPriceGlobalData;

/// Opens the window "统计参数设置", in which the user chooses the columns that have a total, and its method.
/// Updates all quote tables.
void ShowDataTotalViewer(TPriceGlobalData& model, QWidget* parent);

}  // namespace quotetable
