#pragma once

class QWidget;

namespace quotetable {

class TPriceGlobalData;

/// "统计参数设置": which columns have a total, and which one. All quote tables hear of a change.
void ShowDataTotalViewer(TPriceGlobalData& model, QWidget* parent);

}  // namespace quotetable
