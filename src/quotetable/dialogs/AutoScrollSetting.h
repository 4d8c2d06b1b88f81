#pragma once

#include "quotetable/group/AutoScroll.h"

class QWidget;

namespace quotetable {

/// "自动滚动设置". False, and nothing changed, when the user cancelled.
bool ShowAutoScrollSetting(TAutoScroll& scroll, QWidget* parent);

}  // namespace quotetable
