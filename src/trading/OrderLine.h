#pragma once

#include "trading/OrderList.h"

namespace trading {

/// The request with which an order goes out to the forward contracts' server and to Tillbrook's. Orders that
/// are prepared for later wait in the same form, without the password.
struct TOrderLine {
    TPlacedOrder Order;
    QString Mode = QStringLiteral("0");  // see OrderModeText

    QStringList ToFields(const QString& password = {}) const;
    /// `line`: the fields with bars between them.
    static TOrderLine Read(const QString& line);
};

}  // namespace trading
