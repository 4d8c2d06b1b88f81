#pragma once

class QWidget;

namespace tradesets {

class TPageSetAccount;

/// The list of today's orders, with check boxes for the states that are shown.
QWidget* MakeZyqOrders(TPageSetAccount& account);

}  // namespace tradesets
