#include "standin/till/TillServer.h"

#include <QThread>

#include "foundation/Texts.h"
#include "platform/Gbk.h"
#include "standin/counter/CounterCodes.h"

namespace standin {
namespace {

using foundation::FixedText;

QString SideWord(int buySell) {
    return buySell == 1 ? QStringLiteral("买入") : QStringLiteral("卖出");
}

QString KindWord(int openClose) {
    return openClose == 1   ? QStringLiteral("订货")
           : openClose == 4 ? QStringLiteral("转今订")
                            : QStringLiteral("转让");
}

struct TState {
    QChar Letter;  // of the client's filter
    QString Word;
};
TState StateOf(const TCounterOrder& order) {
    switch (order.State) {
        case 'p':
            return {u'9', QStringLiteral("部成")};
        case 'c':
            return {u'A', QStringLiteral("已成")};
        case 'd':
            return {u'4', QStringLiteral("已撤")};
        case 'b':
            return {u'3', QStringLiteral("部撤")};
        case 'm':
            return {u'C', QStringLiteral("废单")};
        default:
            return {u'8', QStringLiteral("已报")};
    }
}

QString Table(const QString& titles, const QStringList& rows) {
    return (QStringList{QStringLiteral("查询成功"), titles} + rows).join(u'|');
}

double LimitOf(const TCounterCode& code, double factor) {
    return code.Ask * factor;
}

QString PriceText(const TCounterBook& book, const QString& code, double price) {
    const TCounterCode* entry = book.FindCode(code);
    return FixedText(price, entry ? entry->Decimals : 2);
}

QString QuoteBody(const TCounterCode& code) {
    const auto price = [&code](double value) { return FixedText(value, code.Decimals); };
    QStringList fields{code.Code,
                       price(code.Bid),
                       price(code.Bid),
                       price(code.Bid),
                       price(code.Bid),
                       QStringLiteral("12"),
                       {},
                       price(code.Ask),
                       QStringLiteral("9"),
                       {},
                       price(code.Ask + code.Step),
                       price(code.Bid - code.Step),
                       price(code.Bid),
                       price(0),
                       QStringLiteral("3400"),
                       QStringLiteral("12800"),
                       QStringLiteral("11900000"),
                       price(LimitOf(code, 1.1)),
                       price(LimitOf(code, 0.9))};
    for (int level = 1; level < 5; ++level)
        fields << price(code.Bid - level * code.Step) << QString::number(12 + level)
               << price(code.Ask + level * code.Step) << QString::number(9 + level);
    return fields.join(u',');
}

QString OrderTable(const TCounterBook& book, const QString& user, const QString& states) {
    QStringList rows;
    for (const TCounterOrder& order : book.Orders(user)) {
        const TState state = StateOf(order);
        if (!states.contains(state.Letter)) continue;
        rows.append(QStringList{
            state.Word, QString::number(order.No), order.Code, SideWord(order.BuySell),
            KindWord(order.OpenClose), PriceText(book, order.Code, order.Price),
            QString::number(order.Quantity), QString::number(order.Dealt), QString::number(order.Cancelled),
            FixedText(order.Price * order.Quantity / 10, 2), FixedText(order.Dealt * 0.5, 2),
            order.Time.toString(QStringLiteral("HHmmss")), QString::number(order.No + 500000)}
                        .join(u';'));
    }
    return Table(
        QStringLiteral(
            "状态;委托号;合约代码;买入/卖出;订货/转让;委托价格;委托数量;成交数量;撤单数量;保证金;费用;"
            "委托时间;主场单号"),
        rows);
}

QString FillTable(const TCounterBook& book, const QString& user, bool sums) {
    QStringList rows;
    struct TSum {
        int Quantity = 0;
        double Turnover = 0;
    };
    std::map<QString, std::array<TSum, 2>> codes;
    for (const TCounterDeal& deal : book.Deals(user, QDate::currentDate(), QDate::currentDate())) {
        TSum& sum = codes[deal.Code][size_t(deal.BuySell - 1)];
        sum.Quantity += deal.Quantity;
        sum.Turnover += deal.Price * deal.Quantity;
        if (sums) continue;
        rows.append(QStringList{
            QString::number(deal.OrderNo), deal.Code, SideWord(deal.BuySell), KindWord(deal.OpenClose),
            PriceText(book, deal.Code, deal.Price), QString::number(deal.Quantity),
            deal.Time.toString(QStringLiteral("yyyyMMdd")), deal.Time.toString(QStringLiteral("HHmmss"))}
                        .join(u';'));
    }
    if (!sums)
        return Table(
            QStringLiteral("委托号;合约代码;买入/卖出;订立/转让;成交价格;成交数量;成交日期;成交时间"), rows);
    for (const auto& [code, sides] : codes) {
        QStringList row{code};
        for (int side = 0; side < 2; ++side) {
            const TSum& sum = sides[size_t(side)];
            row << SideWord(side + 1)
                << PriceText(book, code, sum.Quantity > 0 ? sum.Turnover / sum.Quantity : 0)
                << QString::number(sum.Quantity);
        }
        rows.append((row << QString::number(sides[0].Quantity + sides[1].Quantity)).join(u';'));
    }
    return Table(QStringLiteral("合约代码;买入;平均价;数量;卖出;平均价;数量;成交总量"), rows);
}

QString PositionTable(const TCounterBook& book, const QString& user, bool sums, const QString& code) {
    QStringList rows;
    int number = 1;
    for (const TCounterPosition& position : book.Positions(user)) {
        if (!code.isEmpty() && position.Code != code) continue;
        const TCounterCode& entry = *book.FindCode(position.Code);
        const double price = position.BuySell == 1 ? entry.Bid : entry.Ask;
        const QString floating = FixedText(
            (price - position.AveragePrice) * position.Quantity * (position.BuySell == 1 ? 1 : -1), 2);
        const QString average = PriceText(book, position.Code, position.AveragePrice),
                      quantity = QString::number(position.Quantity),
                      available = QString::number(position.Available()),
                      pending = QString::number(position.Pending);
        QStringList row{position.Code, SideWord(position.BuySell)};
        if (sums)
            row << average << quantity << available << pending << floating
                << FixedText(position.AveragePrice * position.Quantity / 10, 2);
        else
            row << quantity << available << pending << average << floating << QString::number(700 + number++)
                << QDate::currentDate().toString(QStringLiteral("yyyyMMdd")) << QStringLiteral("100000");
        rows.append(row.join(u';'));
    }
    return Table(
        sums ? QStringLiteral("合约代码;买入/卖出;成交均价;成交数量;订货可用;转让挂单;浮动盈亏;保证金")
             : QStringLiteral(
                   "合约代码;买入/卖出;成交数量;订货可用;转让挂单;成交价格;浮动盈亏;成交序号;开仓日期;"
                   "开仓时间"),
        rows);
}

QString FundsAnswer(const TCounterFunds& funds) {
    const std::pair<QString, double> values[] = {
        {QStringLiteral("期初权益"), funds.Begin},  {QStringLiteral("浮动盈亏"), funds.Floating},
        {QStringLiteral("转让盈亏"), funds.Closed}, {QStringLiteral("手续费"), funds.Fees},
        {QStringLiteral("保证金"), funds.Margin},   {QStringLiteral("可用资金"), funds.Available()},
    };
    QStringList names, numbers;
    for (const auto& [name, value] : values) {
        names.append(name);
        numbers.append(FixedText(value, 2));
    }
    return QStringList{QStringLiteral("查询成功"), names.join(u';'), numbers.join(u';')}.join(u'|');
}

QString HistoryTable(const TCounterBook& book, const QStringList& fields) {
    QStringList rows;
    const auto day = [&fields](int place) {
        return QDate::fromString(fields.value(place), QStringLiteral("yyyyMMdd"));
    };
    for (const TCounterDeal& deal : book.Deals(fields.value(1), day(7), day(8))) {
        if (!fields.value(4).isEmpty() && deal.Code != fields[4]) continue;
        rows.append(QStringList{deal.Time.toString(QStringLiteral("yyyyMMdd")),
                                deal.Time.toString(QStringLiteral("HHmmss")), deal.Code,
                                SideWord(deal.BuySell), KindWord(deal.OpenClose),
                                PriceText(book, deal.Code, deal.Price), QString::number(deal.Quantity),
                                FixedText(deal.Quantity * 0.5, 2), QStringLiteral("0.00"),
                                QStringLiteral("0.00"), QString::number(deal.OrderNo)}
                        .join(u';'));
    }
    return Table(QStringLiteral("成交日期;成交时间;合约代码;买入/卖出;订货/"
                                "转让;成交价格;成交数量;手续费;浮动转让盈亏;盯市转让盈亏;委托号"),
                 rows);
}

QString CloseTable(const TCounterBook& book, const QString& user) {
    QStringList rows;
    for (const TCounterOrder& order : book.Orders(user)) {
        if (order.OpenClose == 1 || order.Dealt == 0) continue;
        const double gain = order.Profit / order.Dealt * (order.BuySell == 2 ? -1 : 1);
        rows.append(QStringList{QString::number(order.No), order.Time.toString(QStringLiteral("yyyyMMdd")),
                                order.Time.toString(QStringLiteral("HHmmss")), order.Code,
                                SideWord(order.BuySell),
                                PriceText(book, order.Code, order.DealPrice() + gain),
                                PriceText(book, order.Code, order.DealPrice()), QString::number(order.Dealt),
                                FixedText(order.Profit, 2), order.Time.toString(QStringLiteral("yyyyMMdd")),
                                QStringLiteral("100000")}
                        .join(u';'));
    }
    return Table(
        QStringLiteral(
            "委托号;转让日期;转让时间;合约;买入/卖出;订货价;转让价;转让数量;转让盈亏;订货日期;订货时间"),
        rows);
}

QString CodeTable(const TCounterBook& book) {
    QStringList rows;
    int number = 0;
    for (const TCounterCode& code : book.Codes())
        rows.append(QStringList{QString::number(number++), code.Code, QString(code.Name).remove(u' '),
                                FixedText(LimitOf(code, 1.1), code.Decimals),
                                FixedText(LimitOf(code, 0.9), code.Decimals), QStringLiteral("1"), code.Group}
                        .join(u';'));
    return Table(QStringLiteral("序号;代码;名称;涨停;跌停;组;组名"), rows);
}

}  // namespace

TTillServer::TTillServer(const TMarketBook& market)
    : push_([] {
          TServerRules rules;  // subscriptions have no end; whatever came is one
          rules.FindRequest = [](QByteArrayView received) { return received.size(); };
          return rules;
      }()),
      trade_(LineRules([this](const QByteArray& line) { return Answer(line); })) {
    book_.SetCodes(CodesOf(market));
    for (const char* user : {"demo", "u2"})
        book_.AddAccount(QString::fromLatin1(user), QStringLiteral("demo"));
}

TTillServer::~TTillServer() = default;

bool TTillServer::Listen(quint16 tradePort, quint16 pushPort) {
    return trade_.Listen(tradePort) && push_.Listen(pushPort);
}

QByteArray TTillServer::Answer(const QByteArray& line) {
    const std::lock_guard lock(mutex_);
    return platform::ToGbk(AnswerLine(platform::FromGbk(line).split(u'|'))) + "\r\n";
}

QString TTillServer::AnswerLine(const QStringList& fields) {
    const int operation = fields[0].toInt();
    const auto field = [&fields](int place) { return fields.value(place); };
    const int userPlace = operation == 0 ? 2 : operation == 1 ? 7 : 1;
    const QString user = field(userPlace);
    if (operation == 6) return QStringLiteral("退出成功");
    if (!book_.CheckPassword(user, field(userPlace + 1))) return QStringLiteral("错误：帐户或密码错误");
    switch (operation) {
        case 0:
            return Logon(user);
        case 1:
            return Order(fields);
        case 2:
            return Cancel(fields);
        case 11:
            return OrderTable(book_, user, field(4));
        case 12:
            return FillTable(book_, user, field(3) == u'1');
        case 13:
            return PositionTable(book_, user, field(3) == u'1', field(4));
        case 14:
            return FundsAnswer(book_.Funds(user));
        case 16:
            return CodeTable(book_);
        case 17: {
            const TCounterCode* code = book_.FindCode(field(3));
            return code ? QuoteBody(*code) : QStringLiteral("失败：没有该合约");
        }
        case 62:
            return CloseTable(book_, user);
        case 120:
            return HistoryTable(book_, fields);
        case 200:
            return QString::number(book_.MaxQuantity(user, field(3), field(5).toInt(), field(4).toInt()));
        default:
            return QStringLiteral("错误：没有该操作");
    }
}

QString TTillServer::Logon(const QString& user) {
    // Whoever is connected for this user is an older session.
    Push(u'2', QStringLiteral("登录成功|") + user);
    return QStringLiteral("模拟客户%1|登录成功|1|0|0\tx|x|欢迎使用模拟交易服务器。").arg(user);
}

QString TTillServer::Order(const QStringList& fields) {
    TCounterOrder order;
    order.User = fields.value(7);
    order.Code = fields.value(1);
    order.Quantity = fields.value(2).toInt();
    order.Price = fields.value(3).toDouble();
    order.BuySell = fields.value(4).toInt();
    order.OpenClose = fields.value(5).toInt();
    QString refusal;
    const TCounterOrder* placed = book_.Place(order, refusal);
    if (placed == nullptr) return QStringLiteral("委托失败：") + refusal;
    const int number = placed->No;
    Push(u'1', QStringLiteral("委托号:%1, [下单成功]主场单号:%2&x").arg(number).arg(number + 500000));
    if (dealFirst_) {
        Deal(number, order.Quantity, order.Price);
        QThread::msleep(50);  // so that the report has arrived when the answer comes
    }
    return QStringLiteral("委托成功,委托号为%1").arg(number);
}

QString TTillServer::Cancel(const QStringList& fields) {
    const int number = fields.value(3).toInt();
    const TCounterOrder* order = book_.FindOrder(number);
    const TCounterOrder* cancelled = order && order->User == fields.value(1) ? book_.Cancel(number) : nullptr;
    if (cancelled == nullptr) return QStringLiteral("撤单失败：此单不能撤");
    Push(u'1', QStringLiteral("委托号:%1, [撤单成功]撤单手数:%2&x").arg(number).arg(cancelled->Cancelled));
    return QStringLiteral("撤单成功");
}

bool TTillServer::Deal(int orderNo, int quantity, double price) {
    const std::lock_guard lock(mutex_);
    const TCounterOrder* order = book_.FindOrder(orderNo);
    const int before = order ? order->Dealt : 0;
    order = book_.Deal(orderNo, quantity, price);
    if (order == nullptr) return false;
    ReportDeal(*order, order->Dealt - before, price);
    return true;
}

void TTillServer::ReportDeal(const TCounterOrder& order, int quantity, double price) {
    Push(u'1', QStringLiteral("委托号:%1, [成交回报]%2,%3,%4,价格:%5,手数:%6&x")
                   .arg(order.No)
                   .arg(order.Code, SideWord(order.BuySell), KindWord(order.OpenClose),
                        PriceText(book_, order.Code, price))
                   .arg(quantity));
}

void TTillServer::FollowMarket(const TMarketBook& market, TSec1900 utc, bool deal) {
    const std::lock_guard lock(mutex_);
    TakePrices(book_, market, utc);
    for (const TCounterCode& code : book_.Codes())
        Push(u'0', QuoteBody(code));
    Push(u'3', QStringLiteral("A 0 交易中"));
    if (!deal) return;
    for (const TCounterDeal& next : book_.NextDeals())
        Deal(next.OrderNo, next.Quantity, next.Price);
}

void TTillServer::SetPrices(const QString& code, double bid, double ask) {
    const std::lock_guard lock(mutex_);
    book_.SetPrices(code, bid, ask);
    if (const TCounterCode* entry = book_.FindCode(code)) Push(u'0', QuoteBody(*entry));
}

void TTillServer::SetDealFirst(bool on) {
    const std::lock_guard lock(mutex_);
    dealFirst_ = on;
}

void TTillServer::Push(QChar kind, const QString& body) {
    const QByteArray bytes = platform::ToGbk(body);
    push_.Send(platform::ToGbk(QString(kind)) + QByteArray::number(bytes.size()).rightJustified(5, '0') +
               bytes + '\0');
}

}  // namespace standin
