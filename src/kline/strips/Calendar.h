#pragma once

#include "kline/BaseGraphic.h"

namespace kline {

/// A calendar over the chart, on the day under the crosshair. It closes with the choice or a click beside it.
void ShowCalendar(TXBaseGaphic& chart, std::function<void(const QDate&)> chosen);

}  // namespace kline
