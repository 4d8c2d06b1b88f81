#pragma once

class QComboBox;
class QString;

namespace tradedesk {

/// A quantity from a counter's list as whole lots, for a field; see `trading::ReadLots`.
QString LotsText(const QString& cell);

/// A box for the quantity of an order: empty, with 1 to 10 and some numbers up to 100 to choose from.
QComboBox* MakeAmountBox();

}  // namespace tradedesk
