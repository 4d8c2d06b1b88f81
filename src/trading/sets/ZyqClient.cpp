#include "trading/sets/ZyqClient.h"

#include "trading/AnswerTable.h"
#include "trading/OrderLine.h"

namespace trading {

namespace {

const QString MaxRows = QString::number(ZyqMostRows);

QString Number(int value) {
    return QString::number(value);
}

QString SideField(EBuySell buySell) {
    return buySell == EBuySell::None ? QString() : Number(int(buySell));
}

QString SummaryField(bool isSummary) {
    return isSummary ? QStringLiteral("1") : QStringLiteral("0");
}

}  // namespace

TTradeAnswer ZyqLogin(const TPageSetSession& session) {
    return ReadLoginAnswer(ZyqQueryFunds(session));
}

TTradeAnswer ZyqPlaceOrder(const TPageSetSession& session, const TPlacedOrder& order, const QString& mode) {
    TOrderLine line{order, mode};
    line.Order.Account = session.GetUser();
    return session.Act(line.ToFields(session.GetPassword()));
}

TTradeAnswer ZyqQueryMaxAmount(const TPageSetSession& session, const QString& code, const QString& price,
                               EBuySell buySell, EOpenClose openClose) {
    return session.Ask({QStringLiteral("200"), session.GetUser(), session.GetPassword(), code,
                        Number(int(openClose)), Number(int(buySell)), price, QStringLiteral("0")});
}

TTradeAnswer ZyqQueryEntrusts(const TPageSetSession& session, const QString& states) {
    return session.Ask({QStringLiteral("11"), session.GetUser(), {}, states, {}});
}

TTradeAnswer ZyqQueryTodayDeals(const TPageSetSession& session, bool isSummary) {
    return session.Ask({QStringLiteral("12"),
                        session.GetUser(),
                        session.GetPassword(),
                        SummaryField(isSummary),
                        {},
                        {},
                        {},
                        MaxRows});
}

TTradeAnswer ZyqQueryHoldings(const TPageSetSession& session, const QString& code, EBuySell buySell,
                              bool isSummary) {
    return session.Ask({QStringLiteral("13"),
                        session.GetUser(),
                        session.GetPassword(),
                        SummaryField(isSummary),
                        code,
                        SideField(buySell),
                        {},
                        {},
                        MaxRows});
}

TTradeAnswer ZyqQueryHistoryDeals(const TPageSetSession& session, const QString& code,
                                  const QString& beginDate, const QString& endDate) {
    return session.Ask({QStringLiteral("120"),
                        session.GetUser(),
                        session.GetPassword(),
                        {},
                        code,
                        {},
                        {},
                        beginDate,
                        endDate,
                        MaxRows});
}

TTradeAnswer ZyqQueryFunds(const TPageSetSession& session) {
    return session.Ask({QStringLiteral("14"), session.GetUser(), session.GetPassword()});
}

TTradeAnswer ZyqApplyDelivery(const TPageSetSession& session, const QString& code, EBuySell buySell,
                              const QString& quantity, int kind) {
    return session.Act({QStringLiteral("420"),
                        session.GetUser(),
                        session.GetPassword(),
                        code,
                        Number(int(buySell)),
                        quantity,
                        Number(kind),
                        {}});
}

TTradeAnswer ZyqQueryDeliveries(const TPageSetSession& session, const QString& code, const QString& buySell,
                                const QString& kind, const QString& date) {
    return session.Ask({QStringLiteral("421"),
                        session.GetUser(),
                        session.GetPassword(),
                        code,
                        buySell,
                        kind,
                        date,
                        date,
                        {}});
}

TTradeAnswer ZyqQueryDeliveryPositions(const TPageSetSession& session, int table) {
    TTradeAnswer answer = session.Ask({QStringLiteral("422"), session.GetUser(), session.GetPassword(), {}});
    if (IsList(answer.Text)) answer.Text = answer.Text.section(u'#', table, table);
    return answer;
}

TTradeAnswer ZyqQueryBill(const TPageSetSession& session, const QString& beginDate, const QString& endDate,
                          const platform::TCancelFlag* cancel) {
    TTradeAnswer answer = session.AskBill({QStringLiteral("20"), session.GetUser(), session.GetPassword(),
                                           beginDate, endDate, QStringLiteral("0")},
                                          cancel);
    const QString head = QStringLiteral("查询账单成功");
    if (answer.Text.startsWith(head)) answer.Text.remove(0, head.size());
    return answer;
}

}  // namespace trading
