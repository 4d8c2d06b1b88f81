#pragma once

#include <array>

#include "dialogs/FormVSkin.h"
#include "platform/Background.h"
#include "tradedesk/TradeDesk.h"

class QCheckBox;
class QComboBox;
class QLineEdit;
class QListWidget;
class QPushButton;

namespace tradewin {

/// The small order window: account, contract, live best prices, price and quantity, four order buttons. Enter
/// goes from field to field and presses an order button; each order is confirmed.
class TfrmUsualTrans : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TfrmUsualTrans(tradedesk::ITradeDesk& desk, QWidget* parent = nullptr);

    /// Leaves nothing to choose but price and quantity: the window closes a position. Side 1: one that was
    /// bought.
    void PresetClose(int account, const QString& code, int side, const QString& amount);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QWidget* MakeOrderArea();
    void Arrange();
    void FollowKeys();
    QPushButton* MakeOrderButton(const QString& caption, const QColor& color, int buySell, int openClose);

    void cbbMarketChange();
    void cbbCodeChange();
    void btnShowLstCodeClick();
    void ShowQuote();
    /// Asks for the largest quantities, in the background.
    void RefreshMaxima();
    void ShowMaxima(const std::array<QString, 4>& answers);
    void PlaceFromWindow(int buySell, int openClose);
    /// False when account, contract or price are missing; the user was told.
    bool CheckInput();
    void Warn(const QString& text, QWidget* place);

    tradedesk::ITradeDesk& desk_;
    datacenter::TQuoteCode quoteCode_;
    int decimals_ = 0;
    bool followsAsk_ = false;
    bool isPreset_ = false;
    platform::TBackgroundTask maxima_;

    QComboBox* cbbUserList;
    QComboBox* cbbMarket;
    QComboBox* cbbCode;
    QPushButton* btnShowLstCode;
    QListWidget* lstCode;  // a panel over the order area
    QPushButton* btnBuyPrice;
    QPushButton* btnSellPrice;
    QLineEdit* edtPrice;
    QComboBox* cbbAmount;
    QLabel* lblBuyK;
    QLabel* lblSellK;
    QLabel* lblBuyP;
    QLabel* lblSellP;
    QPushButton* btnBuyK;
    QPushButton* btnBuyP;
    QPushButton* btnSellK;
    QPushButton* btnSellP;
    QCheckBox* chkNotClose;
};

}  // namespace tradewin
