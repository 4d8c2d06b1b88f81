#pragma once

#include "trading/sets/PageSetSession.h"

/// The requests to the market makers' server. Each one waits for its answer, so it belongs on a background
/// thread. Dates are yyyymmdd.
namespace trading {

/// The price of a market order.
inline const QString MarketPriceText = QStringLiteral("市价");

/// Tests the password with a harmless query. `code` is any trading code.
TTradeAnswer ZssLogin(const TPageSetSession& session, const QString& code);

TTradeAnswer ZssPlaceOrder(const TPageSetSession& session, const TPlacedOrder& order);
TTradeAnswer ZssQueryMaxAmount(const TPageSetSession& session, const QString& code, EOpenClose openClose,
                               EBuySell buySell, const QString& price);

TTradeAnswer ZssQueryEntrusts(const TPageSetSession& session);
TTradeAnswer ZssQueryTodayDeals(const TPageSetSession& session);
/// An empty code means all codes.
TTradeAnswer ZssQueryHistoryDeals(const TPageSetSession& session, const QString& code,
                                  const QString& beginDate, const QString& endDate);
TTradeAnswer ZssQueryHoldings(const TPageSetSession& session);
TTradeAnswer ZssQueryDeliveryQuota(const TPageSetSession& session);
/// The answer has a row for each amount: name and value.
TTradeAnswer ZssQueryFunds(const TPageSetSession& session);

/// Sets a stop order that is valid until tomorrow. `buySell` is the side that closes the position.
TTradeAnswer ZssSetGainLoss(const TPageSetSession& session, const QString& code, int amount, EBuySell buySell,
                            const QString& gainPrice, const QString& lossPrice);
TTradeAnswer ZssQueryGainLoss(const TPageSetSession& session);
TTradeAnswer ZssCancelGainLoss(const TPageSetSession& session, const QString& stopNo);

TTradeAnswer ZssQueryBill(const TPageSetSession& session, const QString& beginDate, const QString& endDate,
                          const platform::TCancelFlag* cancel = nullptr);

}  // namespace trading
