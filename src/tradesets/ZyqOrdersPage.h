#pragma once

class QWidget;

namespace tradesets {

class TSetAccount;

/// The list of today's orders, with check boxes for the states that are shown.
QWidget* MakeZyqOrders(TSetAccount& account);

}  // namespace tradesets
