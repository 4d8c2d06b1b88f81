#pragma once

#include "trading/auto/AutoTables.h"

namespace trading {

enum class EAutoView { Orders, Sent, Held, Closed, StopSettings, PriceSettings, Conditions };

/// The rows of a list as text, with "|" between the fields. They go to the program's log, where support finds
/// what automatic trading has done; pages read the tables instead.
QStringList GetViewLines(const TAutoTables& tables, EAutoKind kind, EAutoView view, const QDateTime& now);

/// An automatic order as named in messages: "交易师：帐户demo CU03 卖出平仓5手，价格50000".
QString DescribeOrder(const TAutoTables& tables, TOrderId order);

}  // namespace trading
