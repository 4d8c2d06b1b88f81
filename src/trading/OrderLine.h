#pragma once

#include "trading/OrderList.h"

namespace trading {

/// An order as a request to the forward contracts' server or to Tillbrook's. Orders that are prepared for
/// later are stored in the same form, without the password.
struct TOrderLine {
    TPlacedOrder Order;
    QString Mode = QStringLiteral("0");  // see OrderModeText

    QStringList ToFields(const QString& password = {}) const;
    /// Reads the fields from a line with bars between them.
    static TOrderLine Read(const QString& line);
};

}  // namespace trading
