#include "standin/counter/CounterSpeech.h"

#include <array>

#include "standin/counter/CounterWords.h"

namespace standin {

namespace {

constexpr int None = -1;

/// The fields in which each kind of counter expects the user and the password of an operation.
struct TPlaces {
    int Operation;
    std::array<std::array<int, 2>, 3> Account;
};
constexpr TPlaces AccountPlaces[] = {
    {0, {{{2, 3}, {2, 3}, {2, 3}}}},
    {1, {{{7, 8}, {7, 8}, {7, 8}}}},
    {2, {{{1, 2}, {None, None}, {1, 2}}}},
    {5, {{{2, 3}, {2, 3}, {2, 3}}}},
    {6, {{{2, 3}, {2, 3}, {2, 3}}}},
    {11, {{{1, 2}, {1, None}, {1, 2}}}},
    {12, {{{1, 2}, {1, None}, {1, 2}}}},
    {14, {{{1, 2}, {2, 3}, {1, 2}}}},
    {20, {{{1, None}, {1, None}, {1, 2}}}},
    {110, {{{7, 8}, {7, 8}, {7, 8}}}},
    {111, {{{1, None}, {1, None}, {1, None}}}},
    {112, {{{None, None}, {None, None}, {None, None}}}},
    {200, {{{1, 2}, {1, None}, {1, 2}}}},
    {1200, {{{1, None}, {1, None}, {1, None}}}},
    {1201, {{{1, None}, {1, None}, {1, None}}}},
    {1203, {{{1, None}, {1, None}, {1, None}}}},
    {111111, {{{None, None}, {None, None}, {None, None}}}},
};

QString OrderTable(int type, const TCounterBook& book, const QString& user) {
    QStringList rows;
    for (const TCounterOrder& order : book.Orders(user)) {
        QStringList cells{type == 0 ? QString(QLatin1Char(order.State)) : StateWord(order.State),
                          QString::number(order.No),
                          order.User,
                          order.Code,
                          type == 0 ? QString::number(order.OpenClose) : OpenCloseWord(order.OpenClose),
                          type == 0 ? QString::number(order.BuySell) : BuySellWord(order.BuySell),
                          NumberText(order.Price),
                          QString::number(order.Quantity),
                          QString::number(order.Dealt),
                          QString::number(order.Cancelled),
                          TimeText(order.Time, book.Habits().OrderTimes.value_or(ETimeForm::Colons)),
                          QString::number(order.No + 500000),
                          QStringLiteral("-")};
        if (type == 0)
            cells << NumberText(order.DealPrice()) << MoneyText(order.Dealt * FeePerPiece)
                  << MoneyText(order.Profit);
        rows += cells.join(u';');
    }
    const QString titles =
        QStringLiteral("状态;委托号;帐户;合约;开平;买卖;价格;数量;成交数量;撤单数量;时间;主场单号;备注");
    return TableAnswer(type == 0 ? titles + QStringLiteral(";成交价;费用;盈亏") : titles, rows);
}

/// The column of the side differs: it is the third, fifth or fourth, depending on the kind of counter.
QString DealTable(int type, const std::vector<TCounterDeal>& deals, bool history) {
    const int layout = history && type == 2 ? 1 : type;
    constexpr std::array titles = {u"成交号;合约;买卖;开平;价格;数量;时间;委托号",
                                   u"成交号;委托号;时间;合约;买卖;开平;价格;数量",
                                   u"成交号;委托号;合约;买卖;开平;价格;数量;时间"};
    QStringList rows;
    for (const TCounterDeal& deal : deals) {
        const QString no = QString::number(deal.No), orderNo = QString::number(deal.OrderNo);
        const QString time =
            deal.Time.toString(history ? QStringLiteral("yyyy-MM-dd/hh:mm:ss") : QStringLiteral("hh:mm:ss"));
        const QStringList what{BuySellWord(deal.BuySell), OpenCloseWord(deal.OpenClose),
                               NumberText(deal.Price), QString::number(deal.Quantity)};
        const QStringList cells = layout == 0 ? QStringList{no, deal.Code} + what + QStringList{time, orderNo}
                                  : layout == 1
                                      ? QStringList{no, orderNo, time, deal.Code} + what
                                      : QStringList{no, orderNo, deal.Code} + what + QStringList{time};
        rows += cells.join(u';');
    }
    if (history && rows.isEmpty()) rows += QStringLiteral("没有成交");
    return TableAnswer(QString::fromUtf16(titles[layout]), rows);
}

QString PositionTable(const TCounterBook& book, const QString& user) {
    QStringList rows;
    for (const TCounterPosition& position : book.ListedPositions(user)) {
        rows += QStringList{QString::number(rows.size() + 1),
                            user,
                            position.Code,
                            BuySellWord(position.BuySell),
                            QString::number(position.Quantity),
                            QString::number(position.Available()),
                            MoneyText(position.AveragePrice),
                            MoneyText(book.Profit(position))}
                    .join(u';');
    }
    return TableAnswer(QStringLiteral("序号;客户号;合约;买卖;数量;可用数量;均价;浮动盈亏"), rows);
}

QString FundsTable(const TCounterFunds& funds, const QString& user) {
    return TableAnswer(
        QStringLiteral("客户号;当前权益;可用资金;占用保证金;浮动盈亏;平仓盈亏;手续费;上日结存"),
        {QStringList{user, MoneyText(funds.Equity()), MoneyText(funds.Available()), MoneyText(funds.Margin),
                     MoneyText(funds.Floating), MoneyText(funds.Closed), MoneyText(funds.Fees),
                     MoneyText(funds.Begin)}
             .join(u';')});
}

QString CodeTable(const TCounterBook& book) {
    QStringList rows;
    for (const TCounterCode& code : book.Codes())
        rows += QStringList{code.Code, code.Name, code.Group, NumberText(code.Step)}.join(u';');
    return TableAnswer(QStringLiteral("代码;名称;品种;最小变动"), rows);
}

QString CodeKinds(const TCounterBook& book) {
    std::map<QString, QStringList> groups;
    QStringList steps;
    for (const TCounterCode& code : book.Codes()) {
        QString prefix = code.Code;
        while (!prefix.isEmpty() && prefix.back().isDigit())
            prefix.chop(1);
        QStringList& keys = groups[code.Group];
        if (keys.contains(prefix + QStringLiteral("=1"))) continue;
        keys += prefix + QStringLiteral("=1");
        steps += prefix + u'=' + NumberText(code.Step);
    }
    QStringList lines;
    for (const auto& [group, keys] : groups)
        lines += QStringList(u'[' + group + u']') + keys;
    lines += QStringList(QStringLiteral("[品种价格最小变动点]")) + steps;
    return lines.join(QStringLiteral("|^|"));
}

QString PlaceOrder(int type, const TCounterRequest& request, TCounterBook& book, int& changed) {
    TCounterOrder order;
    order.User = request.User;
    order.Code = request.Field(1);
    order.Quantity = request.Number(2);
    order.Price = request.Field(3).toDouble();
    order.BuySell = request.Number(4);
    order.OpenClose = request.Number(5);
    QString refusal;
    const TCounterOrder* const placed = book.Place(order, refusal);
    if (!placed) return QStringLiteral("下单失败：") + refusal;
    changed = placed->No;
    return QStringLiteral("下单成功,委托号为%1").arg(placed->No) +
           (type == 0 ? QStringLiteral("|") : QString());
}

QString CancelOrder(int type, const TCounterRequest& request, TCounterBook& book, int& changed) {
    constexpr std::array numberPlaces = {10, 8, 3};
    const int orderNo = request.Number(numberPlaces[type]);
    const TCounterOrder* const order = book.FindOrder(orderNo);
    const bool isOwn = order && (request.User.isEmpty() || order->User == request.User);
    if (!isOwn || !book.Cancel(orderNo)) return QStringLiteral("撤单失败：该委托不能撤消");
    changed = orderNo;
    return QStringLiteral("撤单成功");
}

QString MaxQuantity(int type, const TCounterRequest& request, const TCounterBook& book) {
    const int code = type == 1 ? 2 : 3;
    const int openClose = request.Number(type == 2 ? code + 2 : code + 1);
    const int buySell = request.Number(type == 2 ? code + 1 : code + 2);
    if (!book.FindCode(request.Field(code))) return QStringLiteral("查询失败：没有该合约");
    const int quantity = book.MaxQuantity(request.User, request.Field(code), buySell, openClose);
    return openClose == 1 ? QString::number(quantity) : QStringLiteral("%1;%1").arg(quantity);
}

QString History(int type, const TCounterRequest& request, const TCounterBook& book) {
    struct THistoryPlaces {
        int Code, Begin, End, Rows;
    };
    constexpr std::array<THistoryPlaces, 3> places{{{3, 5, 6, 7}, {6, 4, 5, 3}, {4, 3, 7, 8}}};
    const auto& [code, begin, end, rows] = places[type];
    std::vector<TCounterDeal> deals = book.Deals(request.User, ReadDate(request.Field(begin)),
                                                 ReadDate(request.Field(end)), request.Field(code));
    if (const int most = request.Number(rows); most > 0 && int(deals.size()) > most) deals.resize(most);
    return DealTable(type, deals, true);
}

}  // namespace

TCounterRequest ReadCounterRequest(int type, const QStringList& fields) {
    TCounterRequest request;
    request.Fields = fields;
    bool isNumber = false;
    request.Operation = request.Number(0);
    request.Field(0).toInt(&isNumber);
    if (!isNumber) request.Operation = None;
    std::array<int, 2> places{1, 2};
    for (const TPlaces& entry : AccountPlaces)
        if (entry.Operation == request.Operation) places = entry.Account[type];
    if (places[0] != None) request.User = request.Field(places[0]);
    if (places[1] != None) request.Password = request.Field(places[1]);
    return request;
}

QString AnswerCounterRequest(int type, const TCounterRequest& request, TCounterBook& book, int& changed) {
    if (request.Password ? !book.CheckPassword(request.User, *request.Password)
                         : !request.User.isEmpty() && !book.HasAccount(request.User))
        return QStringLiteral("失败：帐户或密码错误");
    const QDate today = CounterNow().date();
    switch (request.Operation) {
        case 0:
            return QStringLiteral("登录成功");
        case 1:
            return PlaceOrder(type, request, book, changed);
        case 2:
            return CancelOrder(type, request, book, changed);
        case 5:
            book.SetPassword(request.User, request.Field(4));
            return QStringLiteral("修改成功");
        case 6:
            return QStringLiteral("退出成功");
        case 11:
        case 100:
            return OrderTable(type, book, request.User);
        case 12:
            return DealTable(type, book.Deals(request.User, today, today), false);
        case 13:
            return PositionTable(book, request.User);
        case 14:
            return FundsTable(book.Funds(request.User), request.User);
        case 16:
            return CodeTable(book);
        case 17:
        case 21:
        case 111:
        case 1203:
        case 111111:
            return TableAnswer(QStringLiteral("内容"), {QStringLiteral("无")});
        case 20: {
            const int begin = type == 2 ? 3 : 2;
            return BillText(book, request.User, ReadDate(request.Field(begin)),
                            ReadDate(request.Field(begin + 1)));
        }
        case 110:
        case 112:
        case 1200:
        case 1201:
            return QStringLiteral("成功");
        case 120:
            return History(type, request, book);
        case 200:
            return MaxQuantity(type, request, book);
        case 1717:
            return CodeKinds(book);
        default:
            return QStringLiteral("失败：没有该功能");
    }
}

QString CounterReport(int type, const TCounterOrder& order, int dealQuantity, double dealPrice,
                      ETimeForm times) {
    if (type == 0)
        return QStringList{QStringLiteral("100000") + QLatin1Char(order.State),
                           QString::number(order.No),
                           order.User,
                           order.Code,
                           QString::number(order.OpenClose),
                           QString::number(order.BuySell),
                           NumberText(order.Price),
                           QString::number(order.Quantity),
                           QString::number(order.Dealt),
                           QString::number(order.Cancelled),
                           TimeText(order.Time, times),
                           QString(),
                           QString(),
                           NumberText(order.DealPrice()),
                           QString()}
            .join(u'|');
    const QString event = dealQuantity > 0                           ? QStringLiteral("成交回报")
                          : order.State == 'a'                       ? QStringLiteral("下单成功")
                          : order.State == 'b' || order.State == 'd' ? QStringLiteral("撤单成功")
                                                                     : QStringLiteral("下单废单");
    const QString deal = dealQuantity > 0
                             ? QStringLiteral("CJJG:%1,CJSL:%2,").arg(NumberText(dealPrice)).arg(dealQuantity)
                             : QString();
    return QStringLiteral("1WTH:%1,[%2],%3,%4,%5,%6KHH:%7,|")
        .arg(QString::number(order.No), event, order.Code, BuySellWord(order.BuySell),
             order.OpenClose == 1 ? QStringLiteral("开仓") : QStringLiteral("平仓"), deal, order.User);
}

QString CounterQuote(const TCounterCode& code) {
    return QStringLiteral("0%1,%2,%3").arg(code.Code, NumberText(code.Bid), NumberText(code.Ask));
}

}  // namespace standin
