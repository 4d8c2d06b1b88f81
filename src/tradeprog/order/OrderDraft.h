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
    int Closable = 0;       // quantity of that position that can be closed
    bool AnyPrice = false;  // the user insists on a price outside the limits, for an order that is sent later
};

/// Why an order that the user has entered wasn't taken.
struct TOrderProblem {
    enum class EKind {
        Mistaken,
        OutsideLimits,  // only the price is wrong, and the user may insist on it if the order is sent later
        Hopeless,       // nothing can be corrected
        Declined,       // the user has answered no, or his yes came too late
        TooEarly,       // his previous order has no answer yet
    };
    QString Text;  // the reason, unless the user knows it already
    EKind Kind = EKind::Mistaken;
};
/// The first problem of the order, or nothing if it can be sent. A price outside the limits is reported last.
/// Also gives code, price and quantity their usual spelling.
std::optional<TOrderProblem> CheckOrder(TOrderDraft& order, const TCodeTable& codes,
                                        const TClientQuotes& quotes);
/// The message for a price of 0, also for pages with a second price.
QString NoPriceText();

/// The order in one line for the user: code, side, kind, price and quantity.
QString Describe(const TOrderDraft& order);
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
