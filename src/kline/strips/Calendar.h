#pragma once

#include "kline/BaseGraphic.h"

namespace kline {

/// Opens a calendar at the day under the crosshair. It closes when a day is chosen, or by a click elsewhere.
void ShowCalendar(TXBaseGaphic& chart, std::function<void(const QDate&)> chosen);

}  // namespace kline
