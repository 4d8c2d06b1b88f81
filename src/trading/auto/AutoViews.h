#pragma once

#include "trading/auto/AutoTables.h"

namespace trading {

enum class EAutoView { Orders, Sent, Held, Closed, StopSettings, PriceSettings, Conditions };

/// A list of the tables as text, one line for each record with its fields between "|": for the program's log,
/// where support finds what the machine did. Pages read the tables.
QStringList GetViewLines(const TAutoTables& tables, EAutoKind kind, EAutoView view, const QDateTime& now);

/// An order of the machine in a message: "交易师：帐户demo CU03 卖出平仓5手，价格50000".
QString DescribeOrder(const TAutoTables& tables, TOrderId order);

}  // namespace trading
