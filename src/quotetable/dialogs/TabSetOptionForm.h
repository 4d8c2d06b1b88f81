#pragma once

class QWidget;
namespace controls {
class ITabSetOption;
}

namespace quotetable {

class TPriceGlobalData;

/// "标签样式设置": font and colours of a tab set, which takes every change at once.
void ShowTabSetOptionForm(TPriceGlobalData& model, controls::ITabSetOption& tabs, QWidget* parent);

}  // namespace quotetable
