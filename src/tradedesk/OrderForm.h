#pragma once

#include <QTimer>

#include <array>

#include "tradedesk/Maxima.h"
#include "tradedesk/OrderWindow.h"

class QBoxLayout;
class QComboBox;
class QPushButton;

namespace tradedesk {

class TPriceEdit;

/// The small order window: account, contract, live best prices, price and quantity, four order buttons. Enter
/// goes from field to field and presses an order button; each order is confirmed. A subclass says where
/// orders go.
class TOrderForm : public TOrderWindow {
    Q_OBJECT
public:
    /// Leaves nothing to choose but price and quantity: the window closes a position. `side`: how that was
    /// opened.
    virtual void PresetClose(const QString& account, const QString& code, trading::EBuySell side,
                             const QString& amount);
    bool IsPreset() const { return isPreset_; }

protected:
    /// Prices are stepped by the last of the decimals.
    TOrderForm(ITradeDesk& desk, const QString& caption, QComboBox* accounts, int decimals, QWidget* parent);

    /// The largest quantity that the server takes in one order.
    virtual int GetLargestQuantity() const = 0;
    /// How the largest quantity is asked for, at the order's price.
    virtual TAskMaximum GetMaximumQuestion(const trading::TPlacedOrder& order) = 0;
    /// For the question before the order: what has changed since this call, see FollowOrder.
    virtual std::function<QString()> Follow(const trading::TPlacedOrder& order) = 0;
    /// The user has confirmed it.
    virtual void Send(const trading::TPlacedOrder& order, TDone done) = 0;
    /// True for an order that was put away to be sent later, or refused: nothing goes out.
    virtual bool PutAway(const trading::TPlacedOrder&) { return false; }

    /// Orders without a limit, under this word; empty: with the price in the box.
    void SetMarketPrice(const QString& word);
    void Warn(const QString& text, QWidget* place);

    QWidget& GetFirstField() const override;
    void EnableFields() override;
    void RefreshMaxima() override;
    void ForgetMaxima() override;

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

    void ContractChanged();
    void ShowMaxima(const QStringList& answers);
    void PlaceFromWindow(const TKind& kind);
    /// A deal or a cancelled order may leave something to close where there was nothing.
    void TakeReport();
    /// Account, contract and price; nothing when one is missing, and the user was told.
    std::optional<trading::TPlacedOrder> ReadInput();

    QTimer askAgain_;  // for the largest quantities
    bool isPreset_ = false;
    QString marketPrice_;
    TPriceEdit* edtPrice;
    std::array<TKind, 4> kinds_;  // in the order in which their largest quantities are asked for
};

}  // namespace tradedesk
