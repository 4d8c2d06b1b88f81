#pragma once

#include <QObject>

#include "tradedesk/TradeDesk.h"

class QPushButton;

namespace tradedesk {

/// Buttons with the live prices of one code: "50010/12", price and volume. The order window lays them out.
/// They are faint while the quote server is away.
class TPriceButtons : public QObject {
    Q_OBJECT
public:
    /// The buttons belong to `window`, which also watches the code. `decimals`: at least so many are shown.
    TPriceButtons(ITradeDesk& desk, QWidget* window, int decimals = 0);

    QPushButton* const btnBuyPrice;   // best bid
    QPushButton* const btnSellPrice;  // best ask
    /// The day's high and low, for windows that show them.
    QPushButton* MakeHighButton();
    QPushButton* MakeLowButton();
    /// They are for the mouse first: Tab reaches them behind the window's last field. Once they are laid out.
    void MoveBehind(QWidget* last);

    /// An empty code shows no prices.
    void SetCode(const datacenter::TQuoteCode& code);
    const datacenter::TQuoteCode& Code() const { return code_; }

    /// nullptr without a code, and while its prices are not live.
    const datacenter::TQuoteRecord* LiveQuote() const;
    /// A price of the code as an order names it.
    QString PriceText(qint32 price) const;

Q_SIGNALS:
    /// The user pressed a button that shows a price.
    void PriceChosen(const QString& price);
    /// The first live ask after SetCode, once: what a price field starts with, unless the user was faster.
    void FirstAsk(const QString& price);
    /// LiveQuote may have changed.
    void Updated();

private:
    QPushButton* MakeButton(const QString& empty);
    void ShowQuote();
    void Show(QPushButton& button, const QString& text, bool live);

    ITradeDesk& desk_;
    datacenter::TQuoteCode code_;
    const int leastDecimals_;
    int decimals_ = 0;
    bool isAskAwaited_ = false;
    QPushButton* btnHighPrice = nullptr;
    QPushButton* btnLowPrice = nullptr;
};

}  // namespace tradedesk
