#pragma once

class QWidget;

namespace tradesets {

class TSetAccount;

/// Today's orders, with a bar of the states that are wanted.
QWidget* MakeZyqOrders(TSetAccount& account);

}  // namespace tradesets
