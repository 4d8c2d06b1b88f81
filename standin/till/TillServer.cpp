#include "standin/till/TillServer.h"

#include <QThread>

#include <cmath>

#include "foundation/Texts.h"
#include "platform/Gbk.h"
#include "standin/counter/CounterCodes.h"
#include "standin/counter/CounterWords.h"
#include "standin/till/TillPapers.h"

namespace standin {
namespace {

using foundation::FixedText;

constexpr int None = -1;
constexpr int BillOperation = 20, GuideOperation = 401;

QString KindWord(int openClose) {
    return openClose == 1   ? QStringLiteral("订货")
           : openClose == 4 ? QStringLiteral("转今订")
                            : QStringLiteral("转让");
}

/// A table answer of this server: the titles and the rows, joined with "|".
QString TillTable(const QString& titles, const QStringList& rows) {
    return (QStringList{QStringLiteral("查询成功"), titles} + rows).join(u'|');
}

QString PriceText(const TCounterBook& book, const QString& code, double price) {
    const TCounterCode* entry = book.FindCode(code);
    return FixedText(price, entry ? entry->Decimals : 2);
}

QString ScaledText(const TCounterCode& code, qint64 price) {
    return FixedText(double(price) / foundation::PowerOf10(code.Decimals), code.Decimals);
}

QString QuoteBody(const TCounterCode& code) {
    const datacenter::TQuoteRecord& quote = code.Quote;
    const auto price = [&code](qint64 value) { return ScaledText(code, value); };
    const datacenter::TQuoteLevel &bid = quote.Bid[0], &ask = quote.Ask[0];
    QStringList fields{code.Code,
                       price(quote.PrevSettlement),
                       price(quote.Open),
                       price(quote.Last),
                       price(bid.Price),
                       QString::number(bid.Volume),
                       {},
                       price(ask.Price),
                       QString::number(ask.Volume),
                       {},
                       price(quote.High),
                       price(quote.Low),
                       price(quote.Average),
                       price(quote.Last == 0 ? 0 : qint64(quote.Last) - quote.PrevSettlement),
                       QString::number(quote.Volume),
                       QString::number(quote.OpenInterest),
                       QString::number(quote.Amount),
                       price(quote.LimitUp),
                       price(quote.LimitDown)};
    for (size_t level = 1; level < 5; ++level)
        fields << price(quote.Bid[level].Price) << QString::number(quote.Bid[level].Volume)
               << price(quote.Ask[level].Price) << QString::number(quote.Ask[level].Volume);
    return fields.join(u',');
}

/// A quote with this bid and ask; the other values are made up to fit.
datacenter::TQuoteRecord PlainQuote(const TCounterCode& code, double bid, double ask) {
    const double unit = foundation::PowerOf10(code.Decimals);
    const auto step = qint32(std::lround(code.Step * unit)), low = qint32(std::lround(bid * unit)),
               high = qint32(std::lround(ask * unit));
    datacenter::TQuoteRecord quote;
    quote.PrevSettlement = quote.Open = quote.Last = quote.Average = low;
    quote.High = high + step;
    quote.Low = low - step;
    quote.Volume = 3400;
    quote.OpenInterest = 12800;
    quote.Amount = 11900000;
    quote.LimitUp = qint32(std::lround(high * 1.1));
    quote.LimitDown = qint32(std::lround(high * 0.9));
    for (int level = 0; level < 5; ++level) {
        quote.Bid[size_t(level)] = {low - level * step, quint32(12 + level)};
        quote.Ask[size_t(level)] = {high + level * step, quint32(9 + level)};
    }
    return quote;
}

QString OrderTable(const TCounterBook& book, const QString& user, const QString& states) {
    QStringList rows;
    for (const TCounterOrder& order : book.Orders(user)) {
        if (!states.contains(StateLetter(order.State))) continue;
        rows.append(QStringList{
            StateWord(order.State), QString::number(order.No), order.Code, BuySellWord(order.BuySell),
            KindWord(order.OpenClose), PriceText(book, order.Code, order.Price),
            QString::number(order.Quantity), QString::number(order.Dealt), QString::number(order.Cancelled),
            FixedText(order.Price * order.Quantity / 10, 2), FixedText(order.Dealt * FeePerPiece, 2),
            TimeText(order.Time, book.Habits().OrderTimes.value_or(ETimeForm::Plain)),
            QString::number(order.No + 500000)}
                        .join(u';'));
    }
    return TillTable(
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
    for (const TCounterDeal& deal : book.Deals(user, CounterNow().date(), CounterNow().date())) {
        TSum& sum = codes[deal.Code][size_t(deal.BuySell - 1)];
        sum.Quantity += deal.Quantity;
        sum.Turnover += deal.Price * deal.Quantity;
        if (sums) continue;
        rows.append(QStringList{QString::number(deal.OrderNo), deal.Code, BuySellWord(deal.BuySell),
                                KindWord(deal.OpenClose), PriceText(book, deal.Code, deal.Price),
                                QString::number(deal.Quantity), DateText(deal.Time), TimeText(deal.Time)}
                        .join(u';'));
    }
    if (!sums)
        return TillTable(
            QStringLiteral("委托号;合约代码;买入/卖出;订立/转让;成交价格;成交数量;成交日期;成交时间"), rows);
    for (const auto& [code, sides] : codes) {
        QStringList row{code};
        for (int side = 0; side < 2; ++side) {
            const TSum& sum = sides[size_t(side)];
            row << BuySellWord(side + 1)
                << PriceText(book, code, sum.Quantity > 0 ? sum.Turnover / sum.Quantity : 0)
                << QString::number(sum.Quantity);
        }
        rows.append((row << QString::number(sides[0].Quantity + sides[1].Quantity)).join(u';'));
    }
    return TillTable(QStringLiteral("合约代码;买入;平均价;数量;卖出;平均价;数量;成交总量"), rows);
}

QString PositionTable(const TCounterBook& book, const QString& user, bool sums, const QString& code) {
    QStringList rows;
    int number = 1;
    for (const TCounterPosition& position : book.ListedPositions(user)) {
        if (!code.isEmpty() && position.Code != code) continue;
        const QString floating = FixedText(book.Profit(position), 2);
        const QString average = PriceText(book, position.Code, position.AveragePrice),
                      quantity = QString::number(position.Quantity),
                      available = QString::number(position.Available()),
                      pending = QString::number(position.Pending);
        QStringList row{position.Code, BuySellWord(position.BuySell)};
        if (sums)
            row << average << quantity << available << pending << floating
                << FixedText(position.AveragePrice * position.Quantity / 10, 2);
        else
            row << quantity << available << pending << average << floating << QString::number(700 + number++)
                << DateText(CounterNow()) << QStringLiteral("100000");
        rows.append(row.join(u';'));
    }
    return TillTable(
        sums ? QStringLiteral("合约代码;买入/卖出;成交均价;成交数量;订货可用;转让挂单;浮动盈亏;保证金")
             : QStringLiteral(
                   "合约代码;买入/卖出;成交数量;订货可用;转让挂单;成交价格;浮动盈亏;成交序号;开仓日期;"
                   "开仓时间"),
        rows);
}

QString FundsAnswer(const TCounterFunds& funds) {
    const std::pair<QString, double> values[] = {
        {QStringLiteral("期初权益"), funds.Begin},       {QStringLiteral("出入金"), funds.Moved},
        {QStringLiteral("浮动盈亏"), funds.Floating},    {QStringLiteral("转让盈亏"), funds.Closed},
        {QStringLiteral("手续费"), funds.Fees},          {QStringLiteral("保证金"), funds.Margin},
        {QStringLiteral("可用资金"), funds.Available()},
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
    for (const TCounterDeal& deal :
         book.Deals(fields.value(1), ReadDate(fields.value(7)), ReadDate(fields.value(8)), fields.value(4))) {
        rows.append(QStringList{DateText(deal.Time), TimeText(deal.Time), deal.Code,
                                BuySellWord(deal.BuySell), KindWord(deal.OpenClose),
                                PriceText(book, deal.Code, deal.Price), QString::number(deal.Quantity),
                                FixedText(deal.Quantity * FeePerPiece, 2), QStringLiteral("0.00"),
                                QStringLiteral("0.00"), QString::number(deal.OrderNo)}
                        .join(u';'));
    }
    return TillTable(QStringLiteral("成交日期;成交时间;合约代码;买入/卖出;订货/"
                                    "转让;成交价格;成交数量;手续费;浮动转让盈亏;盯市转让盈亏;委托号"),
                     rows);
}

QString CloseTable(const TCounterBook& book, const QString& user) {
    QStringList rows;
    for (const TCounterOrder& order : book.Orders(user)) {
        if (order.OpenClose == 1 || order.Dealt == 0) continue;
        const double gain = order.Profit / order.Dealt * (order.BuySell == 2 ? -1 : 1);
        rows.append(QStringList{QString::number(order.No), DateText(order.Time), TimeText(order.Time),
                                order.Code, BuySellWord(order.BuySell),
                                PriceText(book, order.Code, order.DealPrice() + gain),
                                PriceText(book, order.Code, order.DealPrice()), QString::number(order.Dealt),
                                FixedText(order.Profit, 2), DateText(order.Time), QStringLiteral("100000")}
                        .join(u';'));
    }
    return TillTable(
        QStringLiteral(
            "委托号;转让日期;转让时间;合约;买入/卖出;订货价;转让价;转让数量;转让盈亏;订货日期;订货时间"),
        rows);
}

QString CodeTable(const TCounterBook& book) {
    QStringList rows;
    int number = 0;
    QStringList groups;
    for (const TCounterCode& code : book.Codes()) {
        if (!groups.contains(code.Group)) groups += code.Group;
        rows.append(QStringList{QString::number(number++), code.Code, QString(code.Name).remove(u' '),
                                ScaledText(code, code.Quote.LimitUp), ScaledText(code, code.Quote.LimitDown),
                                QString::number(groups.indexOf(code.Group) + 1), code.Group}
                        .join(u';'));
    }
    return TillTable(QStringLiteral("序号;代码;名称;涨停;跌停;组;组名"), rows);
}

}  // namespace

TTillServer::TTillServer(const TMarketBook& market)
    : push_([] {
          TServerRules rules;  // subscriptions have no end mark, so all that has arrived counts as one
          rules.FindRequest = [](QByteArrayView received) { return received.size(); };
          return rules;
      }()),
      trade_([this] {
          TServerRules rules = LineRules([this](const QByteArray& line) { return Answer(line); });
          rules.ChangeLength = ChangeAnswerLength;
          return rules;
      }()) {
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
    const QStringList fields = platform::FromGbk(line).split(u'|');
    const int operation = fields[0].toInt();
    const bool isLong = operation == BillOperation || operation == GuideOperation;
    QByteArray answer;
    if (const auto own = answers_.find(operation); own != answers_.end())
        answer = answers_.extract(own).mapped();
    else if (const QString refusal = CheckAccount(fields); !refusal.isEmpty())
        answer = platform::ToGbk(refusal);
    else if (operation == BillOperation)
        answer = Bill(fields);
    else
        answer = platform::ToGbk(AnswerLine(fields));
    return isLong ? LongAnswer(answer) : answer + "\r\n";
}

QString TTillServer::CheckAccount(const QStringList& fields) const {
    constexpr struct {
        int Operation, User, Password;
    } places[] = {{0, 2, 3},     {1, 7, 8},      {5, 2, None},      {6, None, None},
                  {24, 1, None}, {250, 1, None}, {400, None, None}, {401, None, None}};
    int user = 1, password = 2;
    for (const auto& place : places)
        if (place.Operation == fields[0].toInt()) user = place.User, password = place.Password;
    const bool isKnown = user == None || book_.HasAccount(fields.value(user));
    const bool isRight = password == None || book_.CheckPassword(fields.value(user), fields.value(password));
    return isKnown && isRight ? QString() : QStringLiteral("错误：帐户或密码错误");
}

QString TTillServer::AnswerLine(const QStringList& fields) {
    const int operation = fields[0].toInt();
    const auto field = [&fields](int place) { return fields.value(place); };
    const QString user = field(operation == 0 ? 2 : 1);
    switch (operation) {
        case 0:
            return Logon(user);
        case 1:
            return Order(fields);
        case 2:
            return CancelOrder(fields);
        case 5:
            return ChangePassword(fields, field(1) == u'2', book_, bank_);
        case 6:
            return QStringLiteral("退出成功");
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
        case 24:
            return TransferTable(bank_, user, field(2), field(3));
        case 25:
            return Transfer(fields, book_, bank_);
        case 62:
            return CloseTable(book_, user);
        case 120:
            return HistoryTable(book_, fields);
        case 200:
            return QString::number(book_.MaxQuantity(user, field(3), field(5).toInt(), field(4).toInt()));
        case 250:
            return ClientInfo(user);
        case 400:
            return guideStamp_;
        case GuideOperation:
            return TillGuide(book_);
        case 500:
            return DateText(CounterNow());
        default:
            return QStringLiteral("错误：没有该操作");
    }
}

QString TTillServer::Logon(const QString& user) {
    // Tells the older sessions of this user that somebody has logged in.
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
        QThread::msleep(50);  // lets the report arrive before the answer
    }
    return QStringLiteral("委托成功,委托号为%1").arg(number);
}

QString TTillServer::CancelOrder(const QStringList& fields) {
    const int number = fields.value(3).toInt();
    const TCounterOrder* order = book_.FindOrder(number);
    const bool isOwn = order && order->User == fields.value(1);
    return isOwn && Cancel(number) ? QStringLiteral("撤单成功") : QStringLiteral("撤单失败：此单不能撤");
}

QByteArray TTillServer::Bill(const QStringList& fields) const {
    const QByteArray bill =
        platform::ToGbk(QStringLiteral("查询账单成功")) +
        TillBill(book_, fields.value(1), ReadDate(fields.value(3)), ReadDate(fields.value(4)));
    return fields.value(5) == u'1' ? PackGzip(bill) : bill;
}

QString TTillServer::ClientInfo(const QString& user) const {
    const std::pair<QString, QString> rows[] = {
        {QStringLiteral("客户号"), user},
        {QStringLiteral("客户名称"), QStringLiteral("模拟客户") + user},
        {QStringLiteral("客户类别"), QStringLiteral("交易商")},
        {QStringLiteral("开户日期"), QStringLiteral("20200106")},
        {QStringLiteral("联系电话"), QStringLiteral("00000000")},
        {QStringLiteral("关联银行"), QStringLiteral("结算银行")},
        {QStringLiteral("银行帐户余额"), FixedText(double(bank_.Balance(user)) / 100, 2)},
    };
    QStringList names, values;
    for (const auto& [name, value] : rows) {
        names += name;
        values += value;
    }
    return QStringList{QStringLiteral("查询成功"), names.join(u';'), values.join(u';')}.join(u'|');
}

bool TTillServer::Cancel(int orderNo) {
    const std::lock_guard lock(mutex_);
    const TCounterOrder* const order = book_.Cancel(orderNo);
    if (order)
        Push(u'1', QStringLiteral("委托号:%1, [撤单成功]撤单手数:%2&x").arg(orderNo).arg(order->Cancelled));
    return order != nullptr;
}

bool TTillServer::Reject(int orderNo) {
    const std::lock_guard lock(mutex_);
    const TCounterOrder* const order = book_.Reject(orderNo);
    if (order) Push(u'1', QStringLiteral("委托号:%1, [下单废单]&x").arg(orderNo));
    return order != nullptr;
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
                   .arg(order.Code, BuySellWord(order.BuySell), KindWord(order.OpenClose),
                        PriceText(book_, order.Code, price))
                   .arg(quantity));
}

void TTillServer::FollowMarket(const TMarketBook& market, TSec1900 utc, bool deal) {
    const std::lock_guard lock(mutex_);
    book_.PassTime(CounterNow());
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
    const TCounterCode* const entry = book_.FindCode(code);
    if (entry == nullptr) return;
    book_.SetQuote(code, PlainQuote(*entry, bid, ask));
    Push(u'0', QuoteBody(*entry));
}

void TTillServer::SetDealFirst(bool on) {
    const std::lock_guard lock(mutex_);
    dealFirst_ = on;
}

void TTillServer::SetAnswer(int operation, const QString& text) {
    const std::lock_guard lock(mutex_);
    answers_[operation] = platform::ToGbk(text);
}

TCounterHabits TTillServer::GetHabits() const {
    const std::lock_guard lock(mutex_);
    return book_.Habits();
}

void TTillServer::SetHabits(const TCounterHabits& habits) {
    const std::lock_guard lock(mutex_);
    book_.Habits() = habits;
}

void TTillServer::SetGuideStamp(const QString& stamp) {
    const std::lock_guard lock(mutex_);
    guideStamp_ = stamp;
}

void TTillServer::Push(QChar kind, const QString& body) {
    const QByteArray bytes = platform::ToGbk(body);
    push_.Send(platform::ToGbk(QString(kind)) + QByteArray::number(bytes.size()).rightJustified(5, '0') +
               bytes + '\0');
}

}  // namespace standin
