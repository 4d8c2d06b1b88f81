#pragma once

#include <optional>

#include "tradeprog/order/CodeTable.h"
#include "trading/Sides.h"

namespace tradeprog {

using trading::EBuySell;
using trading::EOpenClose;

/// An order as the user entered it. It is checked, confirmed and sent as one value, so what goes out is what
/// the user saw.
struct TOrderDraft {
    QString Code;
    EBuySell Side = EBuySell::None;
    EOpenClose OpenClose = EOpenClose::None;
    QString Price, Quantity;
    /// Of the position that it closes; empty: any.
    QString PositionNo = {};
    int Closable = 0;  // of that position
};

/// Limits: the price, which is outside them.
enum class EOrderField { Code, Price, Limits, Quantity, None };
struct TOrderProblem {
    QString Text;
    EOrderField Field = EOrderField::Code;  // where the user mends it
    bool Hopeless = false;                  // nothing to mend
};
/// The first thing that is wrong with the order; nothing when it may go out. A price outside the limits comes
/// last. Gives the code the table's spelling.
std::optional<TOrderProblem> CheckOrder(TOrderDraft& order, const TCodeTable& codes,
                                        const TClientQuotes& quotes);
/// Of `CheckOrder`, for whoever has a second price.
QString NoPriceText();

/// Why the price is outside the limits; empty when it isn't.
QString PriceLimitProblem(const TPriceLimits& limits, double price);

QString OrderConfirmText(const TOrderDraft& order);
QString OrderLine(const TOrderDraft& order, const QString& user, const QString& password);

QString SideText(EBuySell side);         // 买, 卖
QString OpenCloseText(EOpenClose kind);  // 订货, 转让, 转今订
/// Of a row, in the words of any list; None for any other text.
EBuySell ReadSide(const QString& text);
EOpenClose ReadOpenClose(const QString& text);

/// The number in the answer to an accepted order; empty when it names none.
QString AcceptedOrderNo(const QString& answer);

}  // namespace tradeprog
