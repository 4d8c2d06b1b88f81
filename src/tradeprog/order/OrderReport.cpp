#include "tradeprog/order/OrderReport.h"

#include <QRegularExpression>

#include "trading/OrderTexts.h"

namespace tradeprog {

std::optional<TLocalEntrust> ParseOrderReport(const QString& report) {
    static const QRegularExpression form(QStringLiteral("^委托号:\\s*(\\d+)\\s*,\\s*\\[([^\\]]*)\\]([^&]*)"));
    const auto match = form.match(report);
    if (!match.hasMatch()) return {};
    const QString kind = match.captured(2), text = match.captured(3);
    const auto value = [&text](QStringView name) {
        const QRegularExpression field(name.toString() + QStringLiteral("[:：]([^,]*)"));
        return field.match(text).captured(1).trimmed();
    };
    // -1 if the quantity can't be read: then the order stays as it is until its list is loaded again.
    const auto lots = [&value](QStringView name) { return trading::ReadLots(value(name)).value_or(-1); };
    TLocalEntrust entrust;
    entrust.OrderNo = match.captured(1);
    entrust.Text = report;
    if (kind == QStringLiteral("下单成功")) {
        entrust.State = QStringLiteral("已报");
        entrust.ExchangeOrderNo = value(u"主场单号");
    } else if (kind == QStringLiteral("成交回报")) {
        entrust.State = QStringLiteral("已成");
        entrust.Price = value(u"价格");
        entrust.Quantity = lots(u"手数");
    } else if (kind == QStringLiteral("撤单成功")) {
        entrust.State = QStringLiteral("已撤");
        entrust.Quantity = lots(u"撤单手数");
    } else if (kind == QStringLiteral("下单废单") || kind == QStringLiteral("撤单废单")) {
        // A refused cancel doesn't end the order itself.
        entrust.State = kind == QStringLiteral("下单废单") ? QStringLiteral("废单") : QStringLiteral("撤废");
        entrust.Reason = text.section(u':', 1);
    } else {
        return {};
    }
    return entrust;
}

}  // namespace tradeprog
