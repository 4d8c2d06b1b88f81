#pragma once

#include <QString>

#include <optional>

namespace tradeprog {

/// What the server reports about one order.
struct TLocalEntrust {
    QString OrderNo;
    QString State;            // the list's word
    QString ExchangeOrderNo;  // of an accepted order
    qint64 Quantity = 0;      // of this deal, or cancelled
    QString Price;            // of the deal
    QString Reason;           // of a refusal
    QString Text;             // as it came
};

/// Nothing for a text that is no report of a known kind.
std::optional<TLocalEntrust> ParseOrderReport(const QString& report);

}  // namespace tradeprog
