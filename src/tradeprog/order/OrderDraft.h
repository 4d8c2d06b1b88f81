#pragma once

#include <optional>

#include "tradeprog/order/CodeTable.h"
#include "trading/Sides.h"

namespace tradeprog {

using trading::EBuySell;
using trading::EOpenClose;

/// An order as the user entered it. It is checked, confirmed and sent as one value, so that exactly what the
/// user saw is sent.
struct TOrderDraft {
    QString Code;
    EBuySell Side = EBuySell::None;
    EOpenClose OpenClose = EOpenClose::None;
    QString Price, Quantity;
    /// Number of the position to close; empty for any.
    QString PositionNo = {};
    int Closable = 0;  // quantity of that position that can be closed
};

/// The field with the problem; `Limits` for a price outside the limits.
enum class EOrderField { Code, Side, OpenClose, Price, Limits, Quantity, None };
/// Why an order that the user has entered wasn't taken.
struct TOrderProblem {
    enum class EKind {
        Correctable,
        Hopeless,  // nothing can be corrected
        Declined,  // the user has answered no, or his yes came too late
        TooEarly,  // his previous order has no answer yet, and he was told so
    };
    QString Text;                           // the message, unless the user has been told already
    EOrderField Field = EOrderField::Code;  // where the user can correct it
    EKind Kind = EKind::Correctable;
};
/// The first problem of the order, or nothing if it can be sent. A price outside the limits is reported last.
/// Also gives code, price and quantity their usual spelling.
std::optional<TOrderProblem> CheckOrder(TOrderDraft& order, const TCodeTable& codes,
                                        const TClientQuotes& quotes);
/// The message for a price of 0, also for pages with a second price.
QString NoPriceText();

/// Why the price is outside the limits; empty if it isn't.
QString PriceLimitProblem(const TPriceLimits& limits, double price);

QString OrderConfirmText(const TOrderDraft& order);
QString OrderLine(const TOrderDraft& order, const QString& user, const QString& password);

QString SideText(EBuySell side);         // 买, 卖
QString OpenCloseText(EOpenClose kind);  // 订货, 转让, 转今订
/// The side or kind in a cell of any list; `None` for any other text.
EBuySell ReadSide(const QString& text);
EOpenClose ReadOpenClose(const QString& text);

/// The order number in the answer to an accepted order; empty if there is none.
QString AcceptedOrderNo(const QString& answer);

}  // namespace tradeprog
