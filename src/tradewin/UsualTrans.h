#pragma once

#include <array>

#include "dialogs/FormVSkin.h"
#include "platform/Background.h"
#include "tradedesk/TradeDesk.h"

class QCheckBox;
class QLabel;
class QLineEdit;
class QPushButton;

namespace tradedesk {
class TAccountBox;
class TChoiceBox;
class TContractPicker;
class TPriceButtons;
struct TSentOrder;
}  // namespace tradedesk

namespace tradewin {

/// The small order window: account, contract, live best prices, price and quantity, four order buttons. Enter
/// goes from field to field and presses an order button; each order is confirmed.
class TfrmUsualTrans : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TfrmUsualTrans(tradedesk::ITradeDesk& desk, QWidget* parent = nullptr);

    /// Leaves nothing to choose but price and quantity: the window closes a position. `side`: how that was
    /// opened.
    void PresetClose(int account, const QString& code, trading::EBuySell side, const QString& amount);
    bool IsPreset() const { return isPreset_; }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    /// One of the four orders that the window can send.
    struct TKind {
        trading::EBuySell BuySell;
        trading::EOpenClose OpenClose;
        QPushButton* Button;
        QLabel* Largest;
        bool IsOffered = true;    // not by a window for one position
        bool HasNothing = false;  // to close, by the counter's last answer
    };

    QWidget* MakeOrderArea();
    void Arrange();
    void FollowKeys();
    void EnableButtons();

    void ContractChanged();
    void ForgetMaxima();
    /// Asks for the largest quantities, in the background.
    void RefreshMaxima();
    void ShowMaxima(const std::array<QString, 4>& answers);
    void PlaceFromWindow(const TKind& kind);
    void OrderSent(const tradedesk::TSentOrder& sent);
    /// False when account, contract or price are missing; the user was told.
    bool CheckInput();
    void Warn(const QString& text, QWidget* place);

    tradedesk::ITradeDesk& desk_;
    bool isPreset_ = false;
    bool isSending_ = false;
    platform::TBackgroundTask maxima_;

    tradedesk::TAccountBox* cbbUserList;
    tradedesk::TContractPicker* contract_;
    tradedesk::TPriceButtons* prices_;
    QLineEdit* edtPrice;
    tradedesk::TChoiceBox* cbbAmount;
    std::array<TKind, 4> kinds_;  // in the order in which their largest quantities are asked for
    QCheckBox* chkNotClose;
};

}  // namespace tradewin
