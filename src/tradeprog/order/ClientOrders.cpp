#include "tradeprog/order/ClientOrders.h"

namespace tradeprog {
namespace {

const QString Zero = QStringLiteral("0");

bool IsFinal(const QString& state) {
    return state == QStringLiteral("已成") || state == QStringLiteral("已撤") ||
           state == QStringLiteral("废单");
}

}  // namespace

QStringList OrderTitles() {
    return QStringLiteral(
               "状态;委托号;合约代码;买入/卖出;订货/"
               "转让;委托价格;委托数量;成交数量;撤单数量;保证金;费用;委托时间")
        .split(u';');
}

TClientOrders::TClientOrders() {
    table_.Titles = OrderTitles();
}

void TClientOrders::Load(TClientTable table) {
    if (table.Titles.isEmpty()) table.Titles = OrderTitles();
    table_ = std::move(table);
    cancelling_.clear();
    for (int row = 0; row < int(table_.Rows.size()); ++row) {
        // Closing binds no money.
        const QString kind = Cell(row, QStringLiteral("订货/转让"));
        if (kind == QStringLiteral("转让") || kind == QStringLiteral("转今订")) Set(row, u"保证金", Zero);
    }
}

void TClientOrders::AddPlaced(const TOrderDraft& order, const QString& orderNo, QTime time) {
    const std::pair<QStringView, QString> values[] = {{u"状态", QStringLiteral("未报")},
                                                      {u"委托号", orderNo},
                                                      {u"合约代码", order.Code},
                                                      {u"买入/卖出", SideText(order.Side)},
                                                      {u"订货/转让", OpenCloseText(order.OpenClose)},
                                                      {u"委托价格", order.Price},
                                                      {u"委托数量", order.Quantity},
                                                      {u"成交数量", Zero},
                                                      {u"撤单数量", Zero},
                                                      {u"委托时间", time.toString(QStringLiteral("HHmmss"))}};
    table_.Rows.insert(table_.Rows.begin(), QStringList(table_.Titles.size(), QStringLiteral("--")));
    for (const auto& [title, text] : values)
        Set(0, title, text);
}

TClientOrders::EReport TClientOrders::ApplyReport(const TLocalEntrust& report) {
    const int row = Find(report.OrderNo);
    if (row < 0) return EReport::NotListed;
    if (IsFinal(State(row)) && !cancelling_.contains(OrderNo(row))) return EReport::Final;

    const int quantity = Number(row, u"委托数量"), filled = Number(row, u"成交数量"),
              cancelled = Number(row, u"撤单数量");
    if (report.State == QStringLiteral("已报")) {
        Set(row, u"主场单号", report.ExchangeOrderNo);
        if (filled == 0) Set(row, u"状态", report.State);  // a deal may have been reported before
        return EReport::Changed;
    }
    const bool isDeal = report.State == QStringLiteral("已成"),
               isCancel = report.State == QStringLiteral("已撤");
    const int sum = filled + cancelled + report.Quantity;
    if ((isDeal || isCancel) && sum > quantity) return EReport::Unsure;
    if (isDeal) Set(row, u"成交数量", QString::number(filled + report.Quantity));
    if (isCancel) Set(row, u"撤单数量", QString::number(cancelled + report.Quantity));
    if (isDeal && sum != quantity)
        Set(row, u"状态", QStringLiteral("部成"));
    else if (isCancel && sum != quantity)
        Set(row, u"状态", QStringLiteral("部撤"));
    else
        Set(row, u"状态", report.State);
    if (!isDeal) cancelling_.remove(OrderNo(row));
    return EReport::Changed;
}

void TClientOrders::SetCancelled(const QString& orderNo) {
    const int row = Find(orderNo);
    if (row < 0 || IsFinal(State(row))) return;
    cancelling_.insert(OrderNo(row));
    Set(row, u"状态", State(row).contains(u'成') ? QStringLiteral("部撤") : QStringLiteral("已撤"));
}

bool TClientOrders::CanCancel(const QString& state) {
    for (const QStringView word :
         {QStringView(u"报"), QStringView(u"部"), QStringView(u"撤废"), QStringView(u"未")})
        if (state.contains(word)) return true;
    return false;
}

int TClientOrders::Find(const QString& orderNo) const {
    bool isNumber = false;
    const qint64 number = orderNo.toLongLong(&isNumber);
    for (int row = 0; isNumber && row < int(table_.Rows.size()); ++row)
        if (OrderNo(row).toLongLong(&isNumber) == number && isNumber) return row;
    return -1;
}

QString TClientOrders::Cell(int row, const QString& title) const {
    const qsizetype column = table_.Titles.indexOf(title);
    return column < 0 ? QString() : table_.Rows[size_t(row)].value(column);
}

void TClientOrders::Set(int row, QStringView title, const QString& text) {
    const qsizetype column = table_.Titles.indexOf(title.toString());
    if (column >= 0 && column < table_.Rows[size_t(row)].size()) table_.Rows[size_t(row)][column] = text;
}

}  // namespace tradeprog
