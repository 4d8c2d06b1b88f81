#pragma once

#include <QString>

#include "trading/Sides.h"

/// The words of lists and confirmations for the numbers and letters of orders, and back. A number without a
/// word reads 未知.
namespace trading {

QString BuySellText(EBuySell buySell);
QString OpenCloseText(EOpenClose openClose);
QString OrderModeText(const QString& mode);
QString YesNoText(bool yes);
/// Only "0" means no.
QString YesNoTextOfDigit(const QString& digit);
/// State and kind of a price-control rule.
QString TriggerStateText(int state);
QString PriceLimitKindText(int kind);
QString AutoOrderStateText(int state);
QString ArbitrageKindText(int kind);

/// By the first letter; any other text comes back as it is.
QString EntrustStateText(const QString& state);
/// The list's word for the text of a report.
QString ReportStateText(const QString& report);
/// Whether the list's word says that nothing more comes for the order.
bool IsFinalState(const QString& state);

/// None for any other text.
EBuySell ParseBuySell(const QString& text);
EOpenClose ParseOpenClose(const QString& text);

/// "123.45" for (12345, 2), "5.0" for (5, 0), "0" for zero.
QString FormatScaledInt(qint64 value, int decimals);
/// The product's prefix of a trading code: what stands before its first digit.
QString LeadingNonDigits(const QString& code);

}  // namespace trading
