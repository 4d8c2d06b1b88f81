#include "trading/auto/AutoViews.h"

#include "trading/OrderTexts.h"

namespace trading {

namespace {

QString Field(bool value) {
    return value ? QStringLiteral("-1") : QStringLiteral("0");
}
QString Field(int value) {
    return QString::number(value);
}
QString Field(double value) {
    return QString::number(value, 'f', 2);
}
QString Field(const QDateTime& time) {
    return time.toString(QStringLiteral("yyyy-M-d H:mm:ss"));
}
QString Field(const QString& text) {
    return text;
}

template <typename... TFields>
QString Line(const TFields&... fields) {
    return QStringList{Field(fields)...}.join(u'|');
}

QString OrderLine(const TAutoOrderRecord& row) {
    return Line(row.Account, row.Market, row.QuoteCode.Code, int(row.BuySell), int(row.OpenClose), row.Amount,
                row.Filled, row.Price, row.Filled == row.Amount ? row.AveragePrice() : row.Turnover,
                int(row.State), row.OrderNo.isEmpty() ? QStringLiteral("0") : row.OrderNo, row.Link,
                row.Time);
}

QString KindText(EAutoKind kind) {
    switch (kind) {
        case EAutoKind::Order:
            return QStringLiteral("交易师");
        case EAutoKind::Trigger:
            return QStringLiteral("触发单");
        case EAutoKind::Spread:
            break;
    }
    return QStringLiteral("套利宝");
}

QString SettingLine(const TAutoEntry& entry, EAutoView view) {
    const TAutoStopRecord& stop = entry.Stop;
    const TAutoPriceRecord& price = entry.Price;
    const TTriggerRecord& trigger = entry.Trigger;
    const TSpreadRecord& spread = entry.Spread;
    if (view == EAutoView::StopSettings)
        return Line(stop.IsStop, stop.IsProfit, stop.StopPrice, stop.ProfitPrice, stop.StopOffset,
                    stop.ProfitOffset, entry.Link);
    if (view == EAutoView::PriceSettings)
        return Line(price.IsBidAsk, price.IsOffset, price.Price, price.Offset, entry.Link);
    if (entry.Kind == EAutoKind::Trigger)
        return Line(int(entry.Legs[0].BuySell), int(trigger.Kind), trigger.HasExpiry, trigger.Expiry,
                    trigger.TriggerPrice, trigger.ExecutionPrice, trigger.IsLocal, trigger.HasStart,
                    trigger.Start, entry.Link);
    const auto threshold = [](double value) { return ShortPriceText(ToUnits(value)); };
    return Line(threshold(spread.LongOpen), threshold(spread.LongClose), threshold(spread.ShortOpen),
                threshold(spread.ShortClose), int(spread.Kind), entry.Link);
}

}  // namespace

QStringList GetViewLines(const TAutoTables& tables, EAutoKind kind, EAutoView view, const QDateTime& now) {
    QStringList lines;
    if (view <= EAutoView::Closed) {
        for (const TAutoOrderRecord& row : tables.GetRows(kind, EAutoTable(view), now))
            lines += OrderLine(row);
        return lines;
    }
    const bool isMissing = view == EAutoView::PriceSettings ? kind != EAutoKind::Order
                           : view == EAutoView::Conditions  ? kind == EAutoKind::Order
                                                            : kind == EAutoKind::Spread;
    for (int place = 0; place < tables.Count() && !isMissing; ++place)
        if (const TAutoEntry& entry = tables.Entry(TEntryId(place)); entry.Kind == kind)
            lines += SettingLine(entry, view);
    return lines;
}

QString DescribeOrder(const TAutoTables& tables, TOrderId id) {
    const TPlacedOrder& order = tables.Orders().Get(id).Order;
    return QStringLiteral("%1：帐户%2 %3 %4%5%6手，价格%7")
        .arg(KindText(tables.Entry(tables.EntryOf(id)).Kind), order.Account, order.Code,
             BuySellText(order.BuySell), OpenCloseText(order.OpenClose), QString::number(order.Quantity),
             order.Price);
}

}  // namespace trading
