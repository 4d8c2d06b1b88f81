#include "gallery/controls/SampleQuotes.h"

#include "foundation/Texts.h"

#include <QTime>

#include <algorithm>
#include <array>

namespace {

constexpr std::array Names{u"红富士苹果", u"早籼稻",        u"生姜Ginger", u"Durum Wheat", u"冷冻榴莲",
                           u"糯玉米",     u"Arabica咖啡豆", u"普洱茶",     u"大蒜",        u"Hops",
                           u"菜籽油",     u"小米",          u"Kiwi",       u"绿豆"};

TSampleQuotes::TValue Price(int price, int reference) {
    return {foundation::ScaledIntToText(price, 2), price > reference ? 1 : price < reference ? 2 : 3};
}

TSampleQuotes::TValue Change(int change, const QString& size) {
    return {change == 0 ? QStringLiteral("→") : (change > 0 ? u'▲' : u'▼') + size, change > 0   ? 1
                                                                                   : change < 0 ? 2
                                                                                                : 3};
}

}  // namespace

TSampleQuotes::TSampleQuotes(int count) {
    quotes_.reserve(size_t(count));
    for (int i = 0; i < count; ++i) {
        const int price = 2000 + int(random_() % 900000);
        quotes_.push_back(
            {QStringView(Names[size_t(i) % Names.size()]).toString() + QString::number(2501 + i % 12),
             QStringLiteral("QX%1").arg(1000 + i), price, price, price, price, int(random_() % 2000000),
             int(random_() % 90000), 34200 + i % 3600});
    }
    for (int i = 0; i < count; ++i)
        Move(i);
}

const QStringList& TSampleQuotes::Titles() {
    static const QStringList titles = QStringLiteral(
                                          "名称,代码,最新,涨跌,涨幅,买价,买量,卖价,卖量,成交量,持仓量,仓差,"
                                          "开盘,最高,最低,昨结,均价,振幅,时间,备注")
                                          .split(u',');
    return titles;
}

const std::vector<int>& TSampleQuotes::MovingColumns() {
    static const std::vector<int> columns{2, 3, 4, 5, 7, 9, 16, 18};
    return columns;
}

void TSampleQuotes::Move(int code) {
    TQuote& q = quotes_[size_t(code)];
    q.Last = std::max(100, q.Last + int(random_() % 201) - 100);
    q.High = std::max(q.High, q.Last);
    q.Low = std::min(q.Low, q.Last);
    q.Volume += int(random_() % 50);
    q.Seconds = (q.Seconds + 1) % 86400;
}

TSampleQuotes::TValue TSampleQuotes::Value(int column, int code) const {
    const TQuote& q = quotes_[size_t(code)];
    const int change = q.Last - q.Settlement;
    switch (column) {
        case 0:
            return {q.Name, 0};
        case 1:
            return {q.Code, 0};
        case 2:
            return Price(q.Last, q.Settlement);
        case 3:
            return Change(change, foundation::ScaledIntToText(std::abs(change), 2));
        case 4:
            return Change(change,
                          foundation::ScaledIntToText(std::abs(change) * 10000LL / q.Settlement, 2) + u'%');
        case 5:
            return Price(q.Last - 5, q.Settlement);
        case 6:
            return {QString::number(q.Volume % 97 + 1), 0};
        case 7:
            return Price(q.Last + 5, q.Settlement);
        case 8:
            return {QString::number(q.Volume % 89 + 1), 0};
        case 9:
            return {
                q.Volume > 1000000 ? QString::number(q.Volume / 10000) + u'万' : QString::number(q.Volume),
                0};
        case 10:
            return {QString::number(q.OpenInterest), 0};
        case 11:
            return {QString::number(q.OpenInterest % 701 - 350), 0};
        case 12:
            return Price(q.Settlement + 15, q.Settlement);
        case 13:
            return Price(q.High, q.Settlement);
        case 14:
            return Price(q.Low, q.Settlement);
        case 15:
            return {foundation::ScaledIntToText(q.Settlement, 2), 0};
        case 16:
            return Price((q.High + q.Low + q.Last) / 3, q.Settlement);
        case 17:
            return {foundation::ScaledIntToText((q.High - q.Low) * 10000LL / q.Settlement, 2) + u'%', 0};
        case 18:
            return {QTime(0, 0).addSecs(q.Seconds).toString(QStringLiteral("HH:mm:ss")), 0};
        default:
            return {code % 4 == 0 ? QStringLiteral("折合\u0001%1\u0001元").arg(q.Last / 7) : QString(), 0};
    }
}
