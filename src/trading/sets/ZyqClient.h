#pragma once

#include "trading/sets/SetSession.h"

/// What the forward contracts' server can be asked. Every call waits for its answer, so it belongs on another
/// thread. Dates are yyyymmdd; an empty code, or no side, stands for all.
namespace trading {

/// Shows whether the password counts.
TTradeAnswer ZyqLogin(const TSetSession& session);

/// `mode`: "0" as usual, "1" 低顶下单.
TTradeAnswer ZyqPlaceOrder(const TSetSession& session, const TPlacedOrder& order,
                           const QString& mode = QStringLiteral("0"));
TTradeAnswer ZyqQueryMaxAmount(const TSetSession& session, const QString& code, const QString& price,
                               EBuySell buySell, EOpenClose openClose);

/// `states`: the letters of those that are wanted, "123456789ABC".
TTradeAnswer ZyqQueryEntrusts(const TSetSession& session, const QString& states);
TTradeAnswer ZyqQueryTodayDeals(const TSetSession& session, bool isSummary);
TTradeAnswer ZyqQueryHoldings(const TSetSession& session, const QString& code, EBuySell buySell,
                              bool isSummary);
TTradeAnswer ZyqQueryHistoryDeals(const TSetSession& session, const QString& code, const QString& beginDate,
                                  const QString& endDate);
TTradeAnswer ZyqQueryFunds(const TSetSession& session);

/// `kind`: 1 with margin, 2 neutral, 3 offsetting.
TTradeAnswer ZyqApplyDelivery(const TSetSession& session, const QString& code, EBuySell buySell,
                              const QString& quantity, int kind);
/// Side and kind in words, as the server's table has them.
TTradeAnswer ZyqQueryDeliveries(const TSetSession& session, const QString& code, const QString& buySell,
                                const QString& kind, const QString& date);
/// One of the three tables of the answer: all, held, applied for.
TTradeAnswer ZyqQueryDeliveryPositions(const TSetSession& session, int table);

TTradeAnswer ZyqQueryBill(const TSetSession& session, const QString& beginDate, const QString& endDate,
                          const platform::TCancelFlag* cancel = nullptr);

}  // namespace trading
