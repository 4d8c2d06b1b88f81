#pragma once

#include <QColor>

/// Buying is red and selling green wherever orders, deals and positions stand.
namespace tradedesk::SideColors {

inline constexpr QColor Buy{255, 88, 88}, Sell{64, 200, 96};

}  // namespace tradedesk::SideColors
