#include "tradedesk/OrderRows.h"

#include "controls/skin/Theme.h"
#include "tradedesk/TradeDesk.h"
#include "trading/OrderTexts.h"

namespace tradedesk {

QColor OrderColor(const QString& state, const QString& side) {
    switch (trading::ReadOrderState(state)) {
        case trading::EOrderState::Refused:
            return controls::theme::Accent;
        case trading::EOrderState::PartDealt:
        case trading::EOrderState::Dealt:
            return controls::theme::SideColor(side);
        default:
            return {};
    }
}

QString OrderPriceText(ITradeDesk& desk, const QString& tradeCode, const QString& price) {
    bool isNumber = false;
    const double value = price.toDouble(&isNumber);
    if (!isNumber) return price;
    if (value == 0) return QStringLiteral("-");
    const datacenter::TQuoteCode code = desk.QuoteCodeOfTradeCode(tradeCode);
    if (code.IsEmpty()) return price;
    const int decimals = desk.GetServices().Codes.GetPriceDecimals(code);
    const QString text = QString::number(value, 'f', decimals);
    return text.toDouble() == value ? text : QString::number(value, 'f', decimals + 2);  // an average price
}

}  // namespace tradedesk
