#include "trading/sets/ZssClient.h"

#include "foundation/Times.h"

namespace trading {

namespace {

QString Number(qint64 value) {
    return QString::number(value);
}

QString Day(int fromToday) {
    return Number(foundation::Sec1900ToYmd(foundation::BeijingNow() + fromToday * foundation::SecondsPerDay));
}

}  // namespace

TTradeAnswer ZssLogin(const TPageSetSession& session, const QString& code) {
    return ReadLoginAnswer(
        ZssQueryMaxAmount(session, code, EOpenClose::Open, EBuySell::Buy, QStringLiteral("0")));
}

TTradeAnswer ZssPlaceOrder(const TPageSetSession& session, const TPlacedOrder& order) {
    return session.Act({QStringLiteral("1"),
                        order.Code,
                        Number(order.Quantity),
                        order.Price == MarketPriceText ? QStringLiteral("0") : order.Price,
                        Number(int(order.BuySell)),
                        Number(int(order.OpenClose)),
                        {},
                        session.GetUser(),
                        session.GetPassword(),
                        Day(0),
                        {},
                        {},
                        {}});
}

TTradeAnswer ZssQueryMaxAmount(const TPageSetSession& session, const QString& code, EOpenClose openClose,
                               EBuySell buySell, const QString& price) {
    return session.Ask({QStringLiteral("200"), session.GetUser(), session.GetPassword(), code,
                        Number(int(openClose)), Number(int(buySell)),
                        price == MarketPriceText ? QStringLiteral("0") : price});
}

TTradeAnswer ZssQueryEntrusts(const TPageSetSession& session) {
    return session.Ask({QStringLiteral("11"), session.GetUser(), {}, {}});
}

TTradeAnswer ZssQueryTodayDeals(const TPageSetSession& session) {
    return session.Ask({QStringLiteral("12"), session.GetUser(), QStringLiteral("0")});
}

TTradeAnswer ZssQueryHistoryDeals(const TPageSetSession& session, const QString& code,
                                  const QString& beginDate, const QString& endDate) {
    return session.Ask({QStringLiteral("120"), session.GetUser(), {}, beginDate, endDate, code});
}

TTradeAnswer ZssQueryHoldings(const TPageSetSession& session) {
    return session.Ask({QStringLiteral("13"), session.GetUser(), {}});
}

TTradeAnswer ZssQueryDeliveryQuota(const TPageSetSession& session) {
    return session.Ask({QStringLiteral("43"), session.GetUser(), {}});
}

TTradeAnswer ZssQueryFunds(const TPageSetSession& session) {
    return session.Ask({QStringLiteral("14"), session.GetUser(), {}});
}

TTradeAnswer ZssSetGainLoss(const TPageSetSession& session, const QString& code, int amount, EBuySell buySell,
                            const QString& gainPrice, const QString& lossPrice) {
    return session.Act({QStringLiteral("132"), code, Number(amount), Number(int(buySell)), session.GetUser(),
                        gainPrice, lossPrice, Day(1)});
}

TTradeAnswer ZssQueryGainLoss(const TPageSetSession& session) {
    return session.Ask({QStringLiteral("130"), session.GetUser(), {}});
}

TTradeAnswer ZssCancelGainLoss(const TPageSetSession& session, const QString& stopNo) {
    return session.Act({QStringLiteral("131"), stopNo, session.GetUser(), session.GetPassword()});
}

TTradeAnswer ZssQueryBill(const TPageSetSession& session, const QString& beginDate, const QString& endDate,
                          const platform::TCancelFlag* cancel) {
    TTradeAnswer bill = session.AskBill({QStringLiteral("20"),
                                         session.GetUser(),
                                         session.GetPassword(),
                                         beginDate,
                                         endDate,
                                         QStringLiteral("0"),
                                         {}},
                                        cancel);
    if (bill.IsEmpty) bill.Text.clear();
    return bill;
}

}  // namespace trading
