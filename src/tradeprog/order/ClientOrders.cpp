#include "tradeprog/order/ClientOrders.h"

#include <algorithm>
#include <utility>

#include "trading/OrderTexts.h"

namespace tradeprog {
namespace {

using trading::EOrderState;

const QString Zero = QStringLiteral("0"), Unknown = QStringLiteral("--");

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

void TidyOrders(TClientTable& orders) {
    const qsizetype kind = orders.Titles.indexOf(QStringLiteral("订货/转让")),
                    margin = orders.Titles.indexOf(QStringLiteral("保证金")),
                    side = orders.Titles.indexOf(QStringLiteral("买入/卖出"));
    for (QStringList& row : orders.Rows) {
        const bool closes =
            kind >= 0 && (row[kind] == QStringLiteral("转让") || row[kind] == QStringLiteral("转今订"));
        if (closes && margin >= 0) row[margin] = Zero;
        for (const EBuySell one : {EBuySell::Buy, EBuySell::Sell})
            if (side >= 0 && row[side] == SideText(one)) row[side] = trading::BuySellText(one);
    }
}

trading::TOrderIdentity ReadIdentity(const QStringList& titles, const QStringList& row) {
    const auto cell = [&](QStringView title) { return row.value(titles.indexOf(title)); };
    const QString orderNo = cell(titles.contains(u"委托号") ? u"委托号" : u"委托单号");
    return {QString::number(orderNo.toLongLong()),  // lists may add leading zeros
            {},
            cell(u"合约代码"),
            ReadSide(cell(u"买入/卖出")),
            ReadOpenClose(cell(u"订货/转让")),
            trading::ReadLots(cell(u"委托数量")).value_or(0),
            trading::ParseOrderTime(cell(u"委托时间"))};
}

bool TClientOrders::Load(TClientTable table, int asked, bool keepsEnded) {
    const TClientOrders before = std::exchange(*this, {});
    table_ = std::move(table);
    if (table_.Titles.isEmpty()) table_.Titles = before.table_.Titles;
    change_ = before.change_;
    reports_ = before.reports_;
    TidyOrders(table_);
    QSet<QString> listed;
    for (int row = 0; row < int(table_.Rows.size()); ++row) {
        listed += trading::WithoutZeros(OrderNo(row));
        if (HasEnded(row)) listedEnded_ += OrderNo(row);
    }
    const int count = int(before.table_.Rows.size());
    for (int old = count - 1; old >= 0; --old) {
        const QString number = before.OrderNo(old);
        const int changed = before.changed_.value(number);
        const bool isNewer = changed > asked;
        const bool isKept = keepsEnded && !listed.contains(trading::WithoutZeros(number)) &&
                            before.HasEnded(old) && !before.listedEnded_.contains(number);
        if (!isNewer && !isKept) continue;
        int row = Find(number);
        if (row < 0) {
            // The row stays above the next older one.
            for (int older = old + 1; row < 0 && older < count; ++older)
                row = Find(before.OrderNo(older));
            if (row < 0) row = isNewer ? 0 : int(table_.Rows.size());
            table_.Rows.insert(table_.Rows.begin() + row, QStringList(table_.Titles.size(), Unknown));
        }
        for (const QString& title : before.table_.Titles)
            if (const QString text = before.Cell(old, title); text != Unknown) Set(row, title, text);
        if (!isNewer) continue;
        changed_[number] = changed;
        if (before.placed_.contains(number)) placed_.insert(number);
        if (before.cancelling_.contains(number)) cancelling_.insert(number);
    }
    return changed_.isEmpty();
}

void TClientOrders::AddPlaced(const TOrderDraft& order, const QString& orderNo, QTime time) {
    if (const int row = Find(orderNo); row >= 0) {
        const trading::TOrderIdentity placed{
            Identify(orderNo)->OrderNo, {}, order.Code, order.Side, order.OpenClose, order.Quantity.toInt()};
        if (!StateOf(placed).isEmpty()) return;
        cancelling_.remove(OrderNo(row));
        table_.Rows.erase(table_.Rows.begin() + row);
    }
    const std::pair<QStringView, QString> values[] = {
        {u"状态", QStringLiteral("未报")},
        {u"委托号", orderNo},
        {u"合约代码", order.Code},
        {u"买入/卖出", trading::BuySellText(order.Side)},
        {u"订货/转让", tradeprog::OpenCloseText(order.OpenClose)},
        {u"委托价格", order.Price},
        {u"委托数量", order.Quantity},
        {u"成交数量", Zero},
        {u"撤单数量", Zero},
        {u"委托时间", time.toString(QStringLiteral("HHmmss"))}};
    table_.Rows.insert(table_.Rows.begin(), QStringList(table_.Titles.size(), Unknown));
    for (const auto& [title, text] : values)
        Set(0, title, text);
    placed_.insert(orderNo);
    NoteChange(0);
}

bool TClientOrders::ApplyReport(const TLocalEntrust& report) {
    const bool isKnown = !report.Text.isEmpty() && reports_.contains(report.Text);
    reports_.insert(report.Text);
    const int row = Find(report.OrderNo);
    if (row < 0 || isKnown || (HasEnded(row) && !cancelling_.contains(OrderNo(row)))) return false;

    NoteChange(row);
    const qint64 quantity = Number(row, u"委托数量"), filled = Number(row, u"成交数量"),
                 cancelled = Number(row, u"撤单数量");
    const EOrderState reported = trading::ReadOrderState(report.State);
    if (report.State == QStringLiteral("已报")) {
        Set(row, u"主场单号", report.ExchangeOrderNo);
        if (filled == 0) Set(row, u"状态", report.State);  // a deal may have been reported first
        return true;
    }
    const bool isDeal = reported == EOrderState::Dealt, isCancel = reported == EOrderState::Cancelled;
    if ((isDeal || isCancel) && (report.Quantity < 0 || report.Quantity > quantity - filled - cancelled))
        return false;
    const qint64 sum = filled + cancelled + report.Quantity;
    if (isDeal) Set(row, u"成交数量", QString::number(filled + report.Quantity));
    if (isCancel) Set(row, u"撤单数量", QString::number(cancelled + report.Quantity));
    if (isDeal && sum != quantity)
        Set(row, u"状态", QStringLiteral("部成"));
    else if (isCancel && sum != quantity)
        Set(row, u"状态", QStringLiteral("部撤"));
    else
        Set(row, u"状态", report.State);
    if (!isDeal) cancelling_.remove(OrderNo(row));
    return true;
}

void TClientOrders::SetCancelled(const QString& orderNo) {
    const int row = Find(orderNo);
    if (row < 0 || HasEnded(row)) return;
    cancelling_.insert(OrderNo(row));
    NoteChange(row);
    const bool isPart = trading::ReadOrderState(State(row)) == EOrderState::PartDealt;
    Set(row, u"状态", isPart ? QStringLiteral("部撤") : QStringLiteral("已撤"));
}

bool TClientOrders::CanCancel(const QString& state) {
    const EOrderState read = trading::ReadOrderState(state);
    // This server also accepts a cancel for an order that isn't at the exchange yet.
    return trading::CanBeCancelled(read) || read == EOrderState::Waiting ||
           read == EOrderState::PartCancelled;
}

bool TClientOrders::IsOpen(const QString& orderNo) const {
    const int row = Find(orderNo);
    return row >= 0 && !cancelling_.contains(OrderNo(row)) && !HasEnded(row) && CanCancel(State(row));
}

bool TClientOrders::HasEnded(int row) const {
    return trading::HasEnded(trading::ReadOrderState(State(row)), Number(row, u"委托数量"),
                             Number(row, u"成交数量"), Number(row, u"撤单数量"));
}

QString TClientOrders::Describe(const QString& orderNo) const {
    const int row = Find(orderNo);
    if (row < 0) return orderNo;
    const auto cell = [&](QStringView title) { return Cell(row, title.toString()); };
    return QStringLiteral("%1 %2 %3 %4 %5 × %6")
        .arg(orderNo, cell(u"合约代码"), cell(u"买入/卖出"), cell(u"订货/转让"), cell(u"委托价格"),
             cell(u"委托数量"));
}

std::optional<trading::TOrderIdentity> TClientOrders::Identify(const QString& orderNo) const {
    const int row = Find(orderNo);
    if (row < 0) return {};
    trading::TOrderIdentity order = ReadIdentity(table_.Titles, table_.Rows[size_t(row)]);
    if (placed_.contains(OrderNo(row))) order.Time = {};
    return order;
}

QString TClientOrders::StateOf(const trading::TOrderIdentity& order) const {
    const auto listed = Identify(order.OrderNo);
    return listed && IsSameOrder(*listed, order) ? State(Find(order.OrderNo)) : QString();
}

int TClientOrders::Find(const QString& orderNo) const {
    bool isNumber = false;
    const qint64 number = orderNo.toLongLong(&isNumber);
    if (!isNumber) return -1;
    for (int row = 0; row < int(table_.Rows.size()); ++row)  // an order may have no number yet
        if (OrderNo(row).toLongLong(&isNumber) == number && isNumber) return row;
    return -1;
}

QString TClientOrders::Cell(int row, const QString& title) const {
    const qsizetype column = table_.Titles.indexOf(title);
    return column < 0 ? QString() : table_.Rows[size_t(row)].value(column);
}

qint64 TClientOrders::Number(int row, QStringView title) const {
    return std::max(trading::ReadLots(Cell(row, title.toString())).value_or(0), 0);
}

void TClientOrders::Set(int row, QStringView title, const QString& text) {
    const qsizetype column = table_.Titles.indexOf(title.toString());
    if (column >= 0 && column < table_.Rows[size_t(row)].size()) table_.Rows[size_t(row)][column] = text;
}

}  // namespace tradeprog
