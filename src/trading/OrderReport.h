#pragma once

#include <QDateTime>
#include <QString>

#include <vector>

#include "trading/Operations.h"
#include "trading/Sides.h"

namespace trading {

/// What a counter's push line says about one order.
struct TOrderReport {
    QString OrderNo = {};
    QString Account = {};
    // These values describe the order; None or empty if the server leaves them out.
    QString Code = {};
    EBuySell BuySell = EBuySell::None;
    EOpenClose OpenClose = EOpenClose::None;
    int Quantity = 0;        // of the order
    QTime Time = {};         // when it was placed
    QString State = {};      // as a word of the order list; empty if it hasn't changed
    int Dealt = 0;           // in all so far, or by this deal alone: see `IsOneDeal`
    QString DealPrice = {};  // empty: none
    bool IsOneDeal = false;  // `Dealt` is the quantity of this deal alone
};

/// Reads the reports in a push line, which may contain several. Damaged ones are left out.
std::vector<TOrderReport> ParseOrderReports(ECounterType type, const QString& line);

/// The number of an accepted order, from the counter's answer; empty if there is none.
QString ExtractOrderNo(ECounterType type, const QString& answer);

}  // namespace trading
