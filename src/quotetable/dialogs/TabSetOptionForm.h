#pragma once

class QWidget;
namespace controls {
class ITabSetOption;
}

namespace quotetable {

class TPriceGlobalData;

/// Opens the window "标签样式设置" for font and colours of a tab set. Changes take effect at once.
void ShowTabSetOptionForm(TPriceGlobalData& model, controls::ITabSetOption& tabs, QWidget* parent);

}  // namespace quotetable
