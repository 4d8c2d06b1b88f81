#include "tradeprog/order/OrderDraft.h"

#include "foundation/TypedNumber.h"
#include "trading/OrderLine.h"
#include "trading/OrderTexts.h"

namespace tradeprog {

namespace {

constexpr qint64 MostQuantity = 9999999;

bool IsOutside(const TPriceLimits& limits, double price) {
    return (limits.Up != 0 && price > limits.Up) || (limits.Down != 0 && price < limits.Down);
}

}  // namespace

QString NoPriceText() {
    return QStringLiteral("价格不能为0");
}

std::optional<TOrderProblem> CheckOrder(TOrderDraft& order, const TCodeTable& codes,
                                        const TClientQuotes& quotes) {
    const TClientCode* code = codes.Find(order.Code);
    if (code == nullptr) return TOrderProblem{QStringLiteral("合约[%1]不存在").arg(order.Code)};
    order.Code = code->Code;
    if (order.Side == EBuySell::None) return TOrderProblem{QStringLiteral("买卖方向没有指定")};
    if (order.OpenClose == EOpenClose::None) return TOrderProblem{QStringLiteral("订货转让方向没有指定")};
    bool isNumber = false;
    const qint64 quantity = order.Quantity.toLongLong(&isNumber);
    if (!isNumber && !order.Quantity.isEmpty())
        return TOrderProblem{QStringLiteral("数量“%1”不是整数").arg(order.Quantity)};
    if (quantity <= 0) return TOrderProblem{QStringLiteral("数量没有指定")};
    if (quantity > MostQuantity) return TOrderProblem{QStringLiteral("数量过大，最多%1").arg(MostQuantity)};
    if (order.Price.isEmpty()) return TOrderProblem{QStringLiteral("价格没有指定")};
    if (foundation::PlainNumber(order.Price) != order.Price)
        return TOrderProblem{QStringLiteral("价格“%1”不是数字").arg(order.Price)};
    const double price = order.Price.toDouble();
    if (!(price > 0)) return TOrderProblem{NoPriceText()};
    if (!order.PositionNo.isEmpty()) {
        if (order.Closable < 1)
            return TOrderProblem{QStringLiteral("无可转让数量"), TOrderProblem::EKind::Hopeless};
        if (quantity > order.Closable) return TOrderProblem{QStringLiteral("可转让数量不足")};
    }
    order.Price = PriceText(price);  // "101." and "007" become 101 and 7
    order.Quantity = QString::number(quantity);
    if (!order.AnyPrice && IsOutside(codes.GetLimits(*code, quotes), price))
        return TOrderProblem{QStringLiteral("价格超出涨跌停板"), TOrderProblem::EKind::OutsideLimits};
    return {};
}

QString Describe(const TOrderDraft& order) {
    return QStringLiteral("%1 %2 %3 %4 × %5")
        .arg(order.Code, SideText(order.Side), tradeprog::OpenCloseText(order.OpenClose), order.Price,
             order.Quantity);
}

QString OrderConfirmText(const TOrderDraft& order) {
    return QStringLiteral(
               "你要提交的%1: \n品种: %2\n买卖: %3\n订货/转让: %4\n价格: %5\n数量: %6\n\n确定发出委托?")
        .arg(order.PositionNo.isEmpty() ? QStringLiteral("委托单") : QStringLiteral("指定平仓单"), order.Code,
             SideText(order.Side), tradeprog::OpenCloseText(order.OpenClose), order.Price, order.Quantity);
}

QString OrderLine(const TOrderDraft& order, const QString& user, const QString& password) {
    trading::TOrderLine request;
    request.Order = {{}, user, order.Code, order.Side, order.OpenClose, order.Price, order.Quantity.toInt()};
    const QString line = request.ToFields(password).join(u'|') + u'|';
    return order.PositionNo.isEmpty() ? line : line + QStringLiteral("|1|%1|").arg(order.PositionNo);
}

QString SideText(EBuySell side) {
    return side == EBuySell::Buy    ? QStringLiteral("买")
           : side == EBuySell::Sell ? QStringLiteral("卖")
                                    : QStringLiteral("?");
}

QString OpenCloseText(EOpenClose kind) {
    switch (kind) {
        case EOpenClose::Open:
            return QStringLiteral("订货");
        case EOpenClose::Close:
            return QStringLiteral("转让");
        case EOpenClose::CloseToday:
            return QStringLiteral("转今订");
        default:
            return QStringLiteral("?");
    }
}

EBuySell ReadSide(const QString& text) {
    return text.contains(u'买') ? EBuySell::Buy : text.contains(u'卖') ? EBuySell::Sell : EBuySell::None;
}

EOpenClose ReadOpenClose(const QString& text) {
    return text == tradeprog::OpenCloseText(EOpenClose::CloseToday) ? EOpenClose::CloseToday
                                                                    : trading::ParseOpenClose(text);
}

QString AcceptedOrderNo(const QString& answer) {
    const qsizetype at = answer.indexOf(u'为');
    return at < 0 ? QString() : answer.mid(at + 1).trimmed();
}

}  // namespace tradeprog
