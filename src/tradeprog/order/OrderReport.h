#pragma once

#include <QString>

#include <optional>

namespace tradeprog {

/// A report of the server about one order.
struct TLocalEntrust {
    QString OrderNo;
    QString State;            // in the words of the list of orders
    QString ExchangeOrderNo;  // of an accepted order
    qint64 Quantity = 0;      // dealt or cancelled, by this report alone
    QString Price;            // of the deal
    QString Reason;           // of a refusal
    QString Text;             // the whole report
};

/// Empty if the text is no report of a known kind.
std::optional<TLocalEntrust> ParseOrderReport(const QString& report);

}  // namespace tradeprog
