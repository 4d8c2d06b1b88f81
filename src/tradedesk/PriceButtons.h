#pragma once

#include <QObject>

#include "tradedesk/TradeDesk.h"

class QPushButton;

namespace tradedesk {

/// Buttons with the live prices of one code, as price and volume: "50010/12". The order window lays them out.
/// Their text is faint while the quote server is disconnected.
class TPriceButtons : public QObject {
    Q_OBJECT
public:
    /// `window` owns the buttons. Prices have at least `decimals` decimals.
    TPriceButtons(ITradeDesk& desk, QWidget* window, int decimals = 0);

    QPushButton* const btnBuyPrice;   // best bid
    QPushButton* const btnSellPrice;  // best ask
    /// Buttons with the day's high and low, for windows that show them.
    QPushButton* MakeHighButton();
    QPushButton* MakeLowButton();
    /// Puts the buttons behind `last` in the Tab order, as they are mostly clicked. To be called when they
    /// are in a layout.
    void MoveBehind(QWidget* last);

    /// Shows the prices of the contract with this trading code, also after new code tables. An empty or
    /// unknown one shows no prices.
    void SetContract(const QString& tradeCode);
    /// The contract's present quote code.
    const datacenter::TQuoteCode& Code() const { return code_; }

    /// nullptr without a code, and while its prices are not live.
    const datacenter::TQuoteRecord* LiveQuote() const;
    /// A price of the code as text, as an order needs it.
    QString PriceText(qint32 price) const;

Q_SIGNALS:
    /// The user pressed a button that shows a price.
    void PriceChosen(const QString& price);
    /// The first live ask price after `SetContract` and after each close of the market, for a price field in
    /// which nothing has been typed yet. `former` is the one before.
    void FirstAsk(const QString& price, const QString& former);
    /// LiveQuote may have changed.
    void Updated();

private:
    QPushButton* MakeButton(const QString& empty);
    void FindCode();
    void ShowQuote();
    void Show(QPushButton& button, const QString& text, bool live);

    ITradeDesk& desk_;
    QString contract_;
    datacenter::TQuoteCode code_;
    const int leastDecimals_;
    int decimals_ = 0;
    bool isAskAwaited_ = false;
    QDateTime quotedAt_;  // time of the latest quote
    QString firstAsk_;    // as it was last told
    QPushButton* btnHighPrice = nullptr;
    QPushButton* btnLowPrice = nullptr;
};

}  // namespace tradedesk
