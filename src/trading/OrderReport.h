#pragma once

#include <QDateTime>
#include <QString>

#include <optional>
#include <vector>

#include "trading/Operations.h"
#include "trading/Sides.h"

namespace trading {

/// What a counter's push line says about one order.
struct TOrderReport {
    QString OrderNo = {};
    QString Account = {};
    // What kind of order it is: None or empty where a server leaves it out.
    QString Code = {};
    EBuySell BuySell = EBuySell::None;
    EOpenClose OpenClose = EOpenClose::None;
    int Quantity = 0;               // of the order
    QTime Time = {};                // when it was placed
    QString State = {};             // the list's word; empty when the report doesn't change it
    std::optional<int> Dealt = {};  // so far, or of this deal alone: see IsOneDeal
    std::optional<QString> Cancelled = {};
    QString DealPrice = {};  // empty: none
    bool IsOneDeal = false;  // Dealt adds to what was dealt before
};

/// A line may hold several reports; a damaged one is left out.
std::vector<TOrderReport> ParseOrderReports(ECounterType type, const QString& line);

/// The number that an accepted order got, from the counter's answer; empty when it names none.
QString ExtractOrderNo(ECounterType type, const QString& answer);

}  // namespace trading
