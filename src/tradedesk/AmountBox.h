#pragma once

class QComboBox;

namespace tradedesk {

/// A box for the quantity of an order: empty, with 1 to 10 and some numbers up to 100 to choose from.
QComboBox* MakeAmountBox();

}  // namespace tradedesk
