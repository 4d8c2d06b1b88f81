#pragma once

#include <array>
#include <functional>

#include "dialogs/FormVSkin.h"
#include "tradedesk/Maxima.h"
#include "tradedesk/TradeDesk.h"

class QBoxLayout;
class QCheckBox;
class QLabel;
class QPushButton;

namespace tradedesk {

class TChoiceBox;
class TContractPicker;
class TPriceButtons;
class TPriceEdit;

/// The small order window: account, contract, live best prices, price and quantity, four order buttons. Enter
/// goes from field to field and presses an order button; each order is confirmed. A subclass says where
/// orders go.
class TOrderForm : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    /// Leaves nothing to choose but price and quantity: the window closes a position. `side`: how that was
    /// opened.
    virtual void PresetClose(const QString& account, const QString& code, trading::EBuySell side,
                             const QString& amount);
    bool IsPreset() const { return isPreset_; }

protected:
    /// Gets what the server said of the order.
    using TDone = std::function<void(const QString& text)>;

    /// `accounts` are the names to choose from. `decimals`: at least so many has a price, which is
    /// stepped by the last of them.
    TOrderForm(ITradeDesk& desk, const QString& caption, TChoiceBox* accounts, int decimals, QWidget* parent);

    /// The largest quantity that the server takes in one order.
    virtual int GetLargestQuantity() const = 0;
    /// How the largest quantity is asked for, at the order's price.
    virtual TAskMaximum GetMaximumQuestion(const trading::TPlacedOrder& order) = 0;
    /// For the question before the order: what has changed since this call, see FollowOrder.
    virtual std::function<QString()> Follow(const trading::TPlacedOrder& order) = 0;
    /// The user has confirmed it. `done` is called once, from the event loop, as it opens a window.
    virtual void Send(const trading::TPlacedOrder& order, TDone done) = 0;
    /// What the caption says of an order that the user waits for.
    virtual QString GetWaitingText() const { return QStringLiteral("正在等待柜台答复"); }
    /// After that text has changed.
    void ShowWaiting();
    /// True for an order that was put away to be sent later, or refused: nothing goes out.
    virtual bool PutAway(const trading::TPlacedOrder&) { return false; }
    /// What has become of such an order; the window has done its work.
    void TellPutAway(const QString& text);

    /// Orders without a limit, under this word; empty: with the price in the box.
    void SetMarketPrice(const QString& word);
    void Warn(const QString& text, QWidget* place);

    bool eventFilter(QObject* watched, QEvent* event) override;

    TContractPicker* const contract_;
    TPriceButtons* const prices_;
    /// Below the order buttons, for what a subclass adds.
    QBoxLayout* const extras_;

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
    void ShowMaxima(const QStringList& answers);
    void PlaceFromWindow(const TKind& kind);
    void OrderSent(const QString& text);
    void CloseUnlessKept();
    /// Account, contract and price; nothing when one is missing, and the user was told.
    std::optional<trading::TPlacedOrder> ReadInput();

    ITradeDesk& desk_;
    const QString caption_;
    bool isPreset_ = false;
    bool isSending_ = false;
    QStringList confirmed_;  // what the fields showed
    platform::TBackgroundTask maxima_;

    TChoiceBox* cbbUserList;
    QString marketPrice_;
    TPriceEdit* edtPrice;
    TChoiceBox* cbbAmount;
    std::array<TKind, 4> kinds_;  // in the order in which their largest quantities are asked for
    QCheckBox* chkNotClose;
};

}  // namespace tradedesk
