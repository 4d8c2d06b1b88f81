#pragma once

#include "trading/sets/SetSession.h"

/// The requests to the market makers' server. Each one waits for its answer, so it belongs on a background
/// thread. Dates are yyyymmdd.
namespace trading {

/// The price of a market order.
inline const QString MarketPriceText = QStringLiteral("市价");

/// Tests the password with a harmless query. `code` is any trading code.
TTradeAnswer ZssLogin(const TSetSession& session, const QString& code);

TTradeAnswer ZssPlaceOrder(const TSetSession& session, const TPlacedOrder& order);
TTradeAnswer ZssQueryMaxAmount(const TSetSession& session, const QString& code, EOpenClose openClose,
                               EBuySell buySell, const QString& price);

TTradeAnswer ZssQueryEntrusts(const TSetSession& session);
TTradeAnswer ZssQueryTodayDeals(const TSetSession& session);
/// An empty code means all codes.
TTradeAnswer ZssQueryHistoryDeals(const TSetSession& session, const QString& code, const QString& beginDate,
                                  const QString& endDate);
TTradeAnswer ZssQueryHoldings(const TSetSession& session);
TTradeAnswer ZssQueryDeliveryQuota(const TSetSession& session);
/// The answer has a row for each amount: name and value.
TTradeAnswer ZssQueryFunds(const TSetSession& session);

/// Sets a stop order that is valid until tomorrow. `buySell` is the side that closes the position.
TTradeAnswer ZssSetGainLoss(const TSetSession& session, const QString& code, int amount, EBuySell buySell,
                            const QString& gainPrice, const QString& lossPrice);
TTradeAnswer ZssQueryGainLoss(const TSetSession& session);
TTradeAnswer ZssCancelGainLoss(const TSetSession& session, const QString& stopNo);

TTradeAnswer ZssQueryBill(const TSetSession& session, const QString& beginDate, const QString& endDate,
                          const platform::TCancelFlag* cancel = nullptr);

}  // namespace trading
