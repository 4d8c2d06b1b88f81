#include "standin/counter/PageSetSpeech.h"

#include <array>
#include <span>

#include "standin/counter/CounterWords.h"

namespace standin {

namespace {

constexpr int None = -1;

/// The number of fields in a request, and which of them have the user and the password.
struct TShape {
    int Operation, Fields, User, Password;
};
constexpr TShape MakerShapes[] = {
    {1, 13, 7, 8},     {2, 4, 1, 2},     {5, 5, 2, None},   {11, 4, 1, None},
    {12, 3, 1, None},  {13, 3, 1, None}, {14, 3, 1, None},  {20, 7, 1, 2},
    {24, 6, 1, None},  {25, 10, 1, 2},   {43, 3, 1, None},  {120, 6, 1, None},
    {130, 3, 1, None}, {131, 4, 2, 3},   {132, 8, 4, None}, {200, 7, 1, 2},
};
constexpr TShape ForwardShapes[] = {
    {1, 10, 7, 8},   {2, 4, 1, 2},   {5, 5, 2, None}, {11, 5, 1, None}, {12, 8, 1, 2},
    {13, 9, 1, 2},   {14, 3, 1, 2},  {20, 6, 1, 2},   {24, 6, 1, None}, {25, 10, 1, 2},
    {120, 10, 1, 2}, {200, 8, 1, 2}, {420, 8, 1, 2},  {421, 9, 1, 2},   {422, 4, 1, 2},
};

/// Returns an error message for an invalid request, otherwise an empty text.
QString CheckRequest(std::span<const TShape> shapes, const QStringList& fields, const TCounterBook& book) {
    const auto shape = std::ranges::find(shapes, fields[0].toInt(), &TShape::Operation);
    if (shape == shapes.end()) return QStringLiteral("错误：没有该功能");
    if (fields.size() != shape->Fields) return QStringLiteral("错误：请求的字段数不正确");
    const QString& user = fields[shape->User];
    const bool isRight =
        shape->Password == None ? book.HasAccount(user) : book.CheckPassword(user, fields[shape->Password]);
    return isRight ? QString() : QStringLiteral("错误：帐户或密码错误");
}

QString Price(const TCounterOrder& order) {
    return order.IsMarket ? QStringLiteral("市价") : NumberText(order.Price);
}

/// Returns the number of the new order, or 0 with the reason in `refusal`.
int PlaceOrder(const QStringList& fields, TCounterBook& book, bool allowsMarket, QString& refusal) {
    TCounterOrder order;
    order.Code = fields[1];
    order.Quantity = fields[2].toInt();
    order.Price = fields[3].toDouble();
    order.IsMarket = allowsMarket && fields[3].trimmed() == u'0';
    order.BuySell = fields[4].toInt();
    order.OpenClose = fields[5].toInt();
    order.User = fields[7];
    const TCounterOrder* const placed = book.Place(order, refusal);
    return placed ? placed->No : 0;
}

QString CancelOrder(const QStringList& fields, TCounterBook& book) {
    const int no = fields[3].toInt();
    const TCounterOrder* const order = book.FindOrder(no);
    const bool isDone = order && order->User == fields[1] && book.Cancel(no);
    return Outcome(QStringLiteral("撤单"), isDone ? QString() : QStringLiteral("该委托不能撤消"));
}

QString MaxQuantity(const QStringList& fields, const TCounterBook& book) {
    const QString& code = fields[3];
    if (!book.FindCode(code)) return QStringLiteral("错误：没有该合约");
    return QString::number(book.MaxQuantity(fields[1], code, fields[5].toInt(), fields[4].toInt()));
}

QString RiskText(const TCounterFunds& funds) {
    return MoneyText(funds.Equity() > 0 ? 100 * funds.Margin / funds.Equity() : 0) + u'%';
}

QDate Today() {
    return CounterNow().date();
}

// The market makers' server.

QString MakerOrders(const TCounterBook& book, const QString& user) {
    QStringList rows;
    for (const TCounterOrder& order : book.Orders(user))
        rows += QStringList{StateWord(order.State),
                            QString::number(order.No),
                            order.Code,
                            BuySellWord(order.BuySell),
                            OpenCloseWord(order.OpenClose),
                            Price(order),
                            QString::number(order.Quantity),
                            QString::number(order.Dealt),
                            TimeText(order.Time, book.Habits().OrderTimes.value_or(ETimeForm::Plain)),
                            DateText(order.Time),
                            QStringLiteral("127.0.0.1")}
                    .join(u';');
    return TableAnswer(
        QStringLiteral(
            "状态;委托号;品种;买卖方向;开平方式;委托价格;委托数量;成交数量;委托时间;委托日期;委托地址"),
        rows);
}

QString MakerDeals(const TCounterBook& book, const QString& user) {
    QStringList rows;
    for (const TCounterDeal& deal : book.Deals(user, Today(), Today()))
        rows += QStringList{DateText(deal.Time),
                            TimeText(deal.Time),
                            deal.Code,
                            BuySellWord(deal.BuySell),
                            OpenCloseWord(deal.OpenClose),
                            NumberText(deal.Price),
                            QString::number(deal.Quantity),
                            QString::number(deal.OrderNo)}
                    .join(u';');
    return TableAnswer(QStringLiteral("成交日期;成交时间;品种;买卖方向;开平方式;持仓均价;成交数量;委托号"),
                       rows);
}

QString MakerPositions(const TCounterBook& book, const QString& user) {
    QStringList rows;
    for (const TCounterPosition& position : book.ListedPositions(user))
        rows += QStringList{position.Code,
                            BuySellWord(position.BuySell),
                            QString::number(position.Quantity),
                            QString::number(position.Pending),
                            QString::number(position.Available()),
                            MoneyText(position.AveragePrice),
                            MoneyText(book.Profit(position))}
                    .join(u';');
    return TableAnswer(QStringLiteral("品种;买卖;手数;挂单;可用;平均价格;盈亏"), rows);
}

QString MakerHistory(const TCounterBook& book, const QStringList& fields) {
    QStringList rows;
    for (const TCounterDeal& deal :
         book.Deals(fields[1], ReadDate(fields[3]), ReadDate(fields[4]), fields[5]))
        rows += QStringList{QString::number(deal.OrderNo),
                            deal.Code,
                            BuySellWord(deal.BuySell),
                            OpenCloseWord(deal.OpenClose),
                            NumberText(deal.Price),
                            QString::number(deal.Quantity),
                            MoneyText(deal.Quantity * FeePerPiece),
                            MoneyText(deal.Profit),
                            DateText(deal.Time),
                            TimeText(deal.Time)}
                    .join(u';');
    return TableAnswer(
        QStringLiteral("申报号;品种;买卖方向;开平方式;成交价格;成交数量;手续费用;平单盈亏;成交日期;成交时间"),
        rows);
}

/// A table with one row for each amount.
QString MakerFunds(const TCounterFunds& funds) {
    const std::pair<QString, QString> rows[] = {
        {QStringLiteral("期初权益"), MoneyText(funds.Begin)},
        {QStringLiteral("可用资金"), MoneyText(funds.Available())},
        {QStringLiteral("出入金"), MoneyText(funds.Moved)},
        {QStringLiteral("可取资金"), MoneyText(funds.Withdrawable())},
        {QStringLiteral("持仓盈亏"), MoneyText(funds.Floating)},
        {QStringLiteral("平仓盈亏"), MoneyText(funds.Closed)},
        {QStringLiteral("持仓保证金"), MoneyText(funds.Margin)},
        {QStringLiteral("委托冻结金"), MoneyText(0)},
        {QStringLiteral("帐户权益"), MoneyText(funds.Equity())},
        {QStringLiteral("成交手续费"), MoneyText(funds.Fees)},
        {QStringLiteral("隔夜费"), MoneyText(0)},
        {QStringLiteral("风险率"), RiskText(funds)},
    };
    QStringList texts;
    for (const auto& [name, value] : rows)
        texts += name + u';' + value;
    return TableAnswer(QStringLiteral("名称;数值"), texts);
}

QString MakerStops(const TCounterStops& stops, const QString& user) {
    constexpr std::array states{u"等待", u"已触发", u"已撤销", u"失败"};
    QStringList rows;
    for (const TCounterStop& stop : stops.List(user))
        rows += QStringList{QString::number(stop.No),  stop.Code,
                            BuySellWord(stop.BuySell), QString::number(stop.Quantity),
                            TimeText(stop.Time),       NumberText(stop.Loss),
                            NumberText(stop.Gain),     QString::fromUtf16(states[size_t(stop.State)])}
                    .join(u';');
    return TableAnswer(QStringLiteral("序号;品种;买卖;手数;时间;止损价;止盈价;状态"), rows);
}

/// The quantity that can be delivered: all that the user holds.
QString MakerDeliveryQuota(const TCounterBook& book, const QString& user) {
    QStringList rows;
    for (const TCounterPosition& position : book.Positions(user))
        rows += QStringList{book.FindCode(position.Code)->Name,
                            QStringLiteral("TH") + position.Code,
                            user,
                            BuySellWord(position.BuySell),
                            QString::number(position.Quantity),
                            DateText(CounterNow())}
                    .join(u';');
    return TableAnswer(QStringLiteral("交割物品;提货编码;客户号;方向;重量;额度生成日"), rows);
}

QString SetStop(const QStringList& fields, TCounterOffice& office) {
    TCounterStop stop;
    stop.Code = fields[1];
    stop.Quantity = fields[2].toInt();
    stop.BuySell = fields[3].toInt();
    stop.User = fields[4];
    stop.Gain = fields[5].toDouble();
    stop.Loss = fields[6].toDouble();
    const bool isInTime = ReadDate(fields[7]) >= Today();
    return Outcome(QStringLiteral("止盈止损设置"),
                   isInTime ? office.Stops.Add(office.Book, stop) : QStringLiteral("有效日期不正确"));
}

// The forward contracts' server.

QString ForwardOrders(const TCounterBook& book, const QString& user, const QString& states) {
    QStringList rows;
    for (const TCounterOrder& order : book.Orders(user)) {
        if (!states.contains(StateLetter(order.State))) continue;
        rows += QStringList{StateWord(order.State),
                            QString::number(order.No),
                            order.Code,
                            BuySellWord(order.BuySell),
                            OpenCloseWord(order.OpenClose),
                            Price(order),
                            QString::number(order.Quantity),
                            QString::number(order.Dealt),
                            QString::number(order.Cancelled),
                            MoneyText(order.Price * order.Quantity * MarginRate),
                            MoneyText(order.Dealt * FeePerPiece),
                            TimeText(order.Time, book.Habits().OrderTimes.value_or(ETimeForm::Colons)),
                            QString::number(order.No + 500000),
                            QStringLiteral("127.0.0.1")}
                    .join(u';');
    }
    return TableAnswer(
        QStringLiteral("状态;委托号;合约代码;买卖;转订;委价;委手;成手;撤手;保证金;费用;委托时间;"
                       "主场单号;委托地址"),
        rows);
}

QString ForwardDeals(const TCounterBook& book, const QStringList& fields) {
    QStringList rows;
    const std::vector<TCounterDeal> deals = book.Deals(fields[1], Today(), Today());
    if (fields[3] != u'1') {
        for (const TCounterDeal& deal : deals)
            rows += QStringList{QString::number(deal.OrderNo), deal.Code,
                                BuySellWord(deal.BuySell),     OpenCloseWord(deal.OpenClose),
                                NumberText(deal.Price),        QString::number(deal.Quantity),
                                DateText(deal.Time),           TimeText(deal.Time)}
                        .join(u';');
        return TableAnswer(QStringLiteral("委托号;合约代码;买卖;转订;成交价;成交手数;成交日期;成交时间"),
                           rows);
    }
    struct TSide {
        int Quantity = 0;
        double Turnover = 0;
    };
    std::map<QString, std::array<TSide, 2>> codes;
    for (const TCounterDeal& deal : deals) {
        TSide& side = codes[deal.Code][size_t(deal.BuySell - 1)];
        side.Quantity += deal.Quantity;
        side.Turnover += deal.Price * deal.Quantity;
    }
    for (const auto& [code, sides] : codes) {
        QStringList row{code};
        for (int side = 1; side <= 2; ++side) {
            const auto& [quantity, turnover] = sides[size_t(side) - 1];
            row << BuySellWord(side) << MoneyText(quantity > 0 ? turnover / quantity : 0)
                << QString::number(quantity);
        }
        rows += row.join(u';');
    }
    return TableAnswer(QStringLiteral("合约代码;买入;平均价;手数;卖出;平均价;手数"), rows);
}

QString ForwardPositions(const TCounterBook& book, const QStringList& fields) {
    const bool isSum = fields[3] == u'1';
    QStringList rows;
    for (const TCounterPosition& position : book.ListedPositions(fields[1])) {
        if (!fields[4].isEmpty() && position.Code != fields[4]) continue;
        if (!fields[5].isEmpty() && position.BuySell != fields[5].toInt()) continue;
        const QString price = MoneyText(position.AveragePrice), quantity = QString::number(position.Quantity),
                      pending = QString::number(position.Pending),
                      available = QString::number(position.Available()),
                      profit = MoneyText(book.Profit(position));
        QStringList row{position.Code, BuySellWord(position.BuySell)};
        if (isSum)
            row << price << quantity << pending << available << profit
                << MoneyText(position.AveragePrice * position.Quantity * MarginRate);
        else
            row << quantity << pending << available << price << profit << DateText(CounterNow());
        rows += row.join(u';');
    }
    return TableAnswer(
        isSum ? QStringLiteral("合约代码;买卖方向;成交价格;成交数量;转让挂单;订货可用;浮动盈亏;保证金")
              : QStringLiteral("合约代码;买卖方向;当前手数;转让挂单;可用手数;成交价格;浮动盈亏;订货日期"),
        rows);
}

QString ForwardFunds(const TCounterFunds& funds) {
    QStringList row;
    for (const double value : {funds.Begin, funds.Available(), funds.Margin, funds.Equity(),
                               funds.Withdrawable(), funds.Floating, funds.Closed, funds.Fees})
        row += MoneyText(value);
    row += RiskText(funds);
    for (int i = 0; i < 4; ++i)
        row += MoneyText(0);
    return TableAnswer(QStringLiteral("上次余额;可用资金;订货保证金;当前余额;可取余额;当日浮动盈亏;"
                                      "当日转让盈亏;当天手续费;风险率;预付保证金;预付费用;当日交收费;"
                                      "当日交收额"),
                       {row.join(u';')});
}

QString ForwardHistory(const TCounterBook& book, const QStringList& fields) {
    QStringList rows;
    for (const TCounterDeal& deal :
         book.Deals(fields[1], ReadDate(fields[7]), ReadDate(fields[8]), fields[4]))
        rows += QStringList{DateText(deal.Time),
                            TimeText(deal.Time),
                            deal.Code,
                            BuySellWord(deal.BuySell),
                            OpenCloseWord(deal.OpenClose),
                            NumberText(deal.Price),
                            QString::number(deal.Quantity),
                            MoneyText(deal.Quantity * FeePerPiece),
                            MoneyText(deal.Profit),
                            QString::number(deal.OrderNo)}
                    .join(u';');
    if (const int most = fields[9].toInt(); most > 0 && rows.size() > most) rows.resize(most);
    return TableAnswer(
        QStringLiteral("成交日期;成交时间;合约代码;买卖;转订;成交价;成交手数;手续费;浮动转让盈亏;委托号"),
        rows);
}

QString DeliveryKind(int kind) {
    return QStringLiteral("保证金仓;中立仓;抵顶仓").section(u';', kind - 1, kind - 1);
}

QString ApplyDelivery(const QStringList& fields, TCounterOffice& office) {
    TCounterDelivery delivery;
    delivery.User = fields[1];
    delivery.Code = fields[3];
    delivery.BuySell = fields[4].toInt();
    delivery.Quantity = fields[5].toInt();
    delivery.Kind = fields[6].toInt();
    return Outcome(QStringLiteral("申请交收"), office.Deliveries.Apply(office.Book, delivery));
}

/// The matched quantity of a delivery request: always half of it.
QString Matched(const TCounterDelivery& delivery) {
    return QString::number(delivery.Quantity / 2);
}

QString ForwardDeliveries(const QStringList& fields, const TCounterOffice& office) {
    QStringList rows;
    for (const TCounterDelivery& delivery : office.Deliveries.List(fields[1])) {
        if (!fields[3].isEmpty() && delivery.Code != fields[3]) continue;
        if (BuySellWord(delivery.BuySell) != fields[4] || DeliveryKind(delivery.Kind) != fields[5]) continue;
        if (delivery.Day < ReadDate(fields[6]) || delivery.Day > ReadDate(fields[7])) continue;
        rows += QStringList{delivery.Day.toString(QStringLiteral("yyyyMMdd")),
                            delivery.Code,
                            fields[4],
                            fields[5],
                            QString::number(delivery.Quantity),
                            Matched(delivery),
                            NumberText(office.Book.FindCode(delivery.Code)->Bid),
                            MoneyText(delivery.Quantity * FeePerPiece)}
                    .join(u';');
    }
    return TableAnswer(
        QStringLiteral("日期;合约代码;买入/卖出;持仓类别;申报数量;可匹配数量;交收价格;交收手续费"), rows);
}

/// Three tables: all positions, what is left of them to deliver, and the delivery requests.
QString ForwardDeliveryTables(const TCounterOffice& office, const QString& user) {
    QStringList all, held, applied;
    for (const TCounterPosition& position : office.Book.Positions(user)) {
        const int wanted = office.Deliveries.Applied(user, position.Code, position.BuySell);
        const QString quantity = QString::number(position.Quantity);
        const bool isLong = position.BuySell == 1;
        all += QStringList{DateText(CounterNow()), position.Code,
                           NumberText(office.Book.FindCode(position.Code)->Bid),
                           isLong ? quantity : QStringLiteral("0"), isLong ? QStringLiteral("0") : quantity}
                   .join(u';');
        held += QStringList{position.Code, BuySellWord(position.BuySell),
                            QString::number(position.Quantity - wanted), QStringLiteral("0"),
                            QString::number(wanted)}
                    .join(u';');
    }
    for (const TCounterDelivery& delivery : office.Deliveries.List(user))
        applied +=
            QStringList{delivery.Code, BuySellWord(delivery.BuySell), QString::number(delivery.Quantity),
                        Matched(delivery), DeliveryKind(delivery.Kind)}
                .join(u';');
    return QStringList{
        TableAnswer(QStringLiteral("日期;合约代码;交收价格;多头总数;空头总数"), all),
        TableAnswer(QStringLiteral("合约代码;买入/卖出;剩保证金仓;剩抵顶仓;已申报数"), held),
        TableAnswer(QStringLiteral("合约代码;买入/卖出;申报数量;可匹配数量;持仓类别"), applied)}
        .join(u'#');
}

/// Answers the requests that are the same for both servers.
QString AnswerSharedRequest(const QStringList& fields, TCounterOffice& office) {
    switch (fields[0].toInt()) {
        case 2:
            return CancelOrder(fields, office.Book);
        case 5:
            return ChangePassword(fields, fields[1] == u'1', office.Book, office.Bank);
        case 24:
            return TransferTable(office.Bank, fields[1], fields[2], fields[3]);
        case 25:
            return Transfer(fields, office.Book, office.Bank);
        default:
            return MaxQuantity(fields, office.Book);
    }
}

}  // namespace

QString AnswerMakerRequest(const QStringList& fields, TCounterOffice& office, int& placed) {
    if (const QString refusal = CheckRequest(MakerShapes, fields, office.Book); !refusal.isEmpty())
        return refusal;
    switch (fields[0].toInt()) {
        case 1: {
            QString refusal;
            placed = PlaceOrder(fields, office.Book, true, refusal);
            return placed == 0 ? Outcome(QStringLiteral("下单"), refusal)
                               : QStringLiteral("下单成功,委托号为:%1").arg(placed);
        }
        case 11:
            return MakerOrders(office.Book, fields[1]);
        case 12:
            return MakerDeals(office.Book, fields[1]);
        case 13:
            return MakerPositions(office.Book, fields[1]);
        case 14:
            return MakerFunds(office.Book.Funds(fields[1]));
        case 20:
            return BillText(office.Book, fields[1], ReadDate(fields[3]), ReadDate(fields[4]));
        case 43:
            return MakerDeliveryQuota(office.Book, fields[1]);
        case 120:
            return MakerHistory(office.Book, fields);
        case 130:
            return MakerStops(office.Stops, fields[1]);
        case 131:
            return Outcome(QStringLiteral("撤销"), office.Stops.Withdraw(fields[2], fields[1].toInt())
                                                       ? QString()
                                                       : QStringLiteral("该止盈止损单不能撤销"));
        case 132:
            return SetStop(fields, office);
        default:
            return AnswerSharedRequest(fields, office);
    }
}

QString AnswerForwardRequest(const QStringList& fields, TCounterOffice& office, int& placed) {
    if (const QString refusal = CheckRequest(ForwardShapes, fields, office.Book); !refusal.isEmpty())
        return refusal;
    switch (fields[0].toInt()) {
        case 1: {
            QString refusal;
            placed = PlaceOrder(fields, office.Book, false, refusal);
            return placed == 0 ? Outcome(QStringLiteral("委托"), refusal)
                               : QStringLiteral("委托成功,委托号为%1").arg(placed);
        }
        case 11:
            return ForwardOrders(office.Book, fields[1], fields[3]);
        case 12:
            return ForwardDeals(office.Book, fields);
        case 13:
            return ForwardPositions(office.Book, fields);
        case 14:
            return ForwardFunds(office.Book.Funds(fields[1]));
        case 20:
            return QStringLiteral("查询账单成功") +
                   BillText(office.Book, fields[1], ReadDate(fields[3]), ReadDate(fields[4]));
        case 120:
            return ForwardHistory(office.Book, fields);
        case 420:
            return ApplyDelivery(fields, office);
        case 421:
            return ForwardDeliveries(fields, office);
        case 422:
            return ForwardDeliveryTables(office, fields[1]);
        default:
            return AnswerSharedRequest(fields, office);
    }
}

}  // namespace standin
