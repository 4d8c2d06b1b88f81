#pragma once

#include "trading/sets/PageSetSession.h"

/// The requests to the forward contracts' server. Each one waits for its answer, so it belongs on a
/// background thread. Dates are yyyymmdd; an empty code or no side means all.
namespace trading {

/// The most deals or positions that an answer lists.
constexpr int ZyqMostRows = 500;

/// Tests the password with a harmless query.
TTradeAnswer ZyqLogin(const TPageSetSession& session);

/// `mode`: "0" as usual, "1" 低顶下单.
TTradeAnswer ZyqPlaceOrder(const TPageSetSession& session, const TPlacedOrder& order,
                           const QString& mode = QStringLiteral("0"));
TTradeAnswer ZyqQueryMaxAmount(const TPageSetSession& session, const QString& code, const QString& price,
                               EBuySell buySell, EOpenClose openClose);

/// `states`: the letters of the wanted states, such as "123456789ABC".
TTradeAnswer ZyqQueryEntrusts(const TPageSetSession& session, const QString& states);
TTradeAnswer ZyqQueryTodayDeals(const TPageSetSession& session, bool isSummary);
TTradeAnswer ZyqQueryHoldings(const TPageSetSession& session, const QString& code, EBuySell buySell,
                              bool isSummary);
TTradeAnswer ZyqQueryHistoryDeals(const TPageSetSession& session, const QString& code,
                                  const QString& beginDate, const QString& endDate);
TTradeAnswer ZyqQueryFunds(const TPageSetSession& session);

/// `kind`: 1 with margin, 2 neutral, 3 offsetting.
TTradeAnswer ZyqApplyDelivery(const TPageSetSession& session, const QString& code, EBuySell buySell,
                              const QString& quantity, int kind);
/// Side and kind are words from the server's table.
TTradeAnswer ZyqQueryDeliveries(const TPageSetSession& session, const QString& code, const QString& buySell,
                                const QString& kind, const QString& date);
/// One of the three tables in the answer: 0 summary, 1 positions, 2 applications.
TTradeAnswer ZyqQueryDeliveryPositions(const TPageSetSession& session, int table);

TTradeAnswer ZyqQueryBill(const TPageSetSession& session, const QString& beginDate, const QString& endDate,
                          const platform::TCancelFlag* cancel = nullptr);

}  // namespace trading
