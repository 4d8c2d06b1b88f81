#pragma once

class QComboBox;

namespace tradedesk {

/// The quantities that order windows offer, beside what the user types: 1 to 10, 15 ... 100. None is chosen.
QComboBox* MakeAmountBox();

}  // namespace tradedesk
