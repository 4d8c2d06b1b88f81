#pragma once

#include <QTimer>

#include <array>

#include "tradedesk/Maxima.h"
#include "tradedesk/OrderWindow.h"

class QBoxLayout;
class QComboBox;

namespace tradedesk {

class TOrderButton;

class TPriceEdit;

/// The small order window: account, contract, live best prices, price, quantity and four order buttons. Enter
/// moves from field to field and presses an order button; each order is confirmed. Subclasses send it.
class TOrderForm : public TOrderWindow {
    Q_OBJECT
public:
    /// Lets the user choose only price and quantity, to close a position that was opened on this side.
    virtual void PresetClose(const QString& account, const QString& code, trading::EBuySell side,
                             const QString& amount);
    bool IsPreset() const { return isPreset_; }

protected:
    /// A step changes the last of `decimals` decimals of the price.
    TOrderForm(ITradeDesk& desk, const QString& caption, QComboBox* accounts, int decimals, QWidget* parent);

    /// The largest quantity that the server takes in one order.
    virtual int GetLargestQuantity() const = 0;
    /// Makes the request for the largest quantity at the order's price.
    virtual TAskMaximum GetMaximumQuestion(const trading::TPlacedOrder& order) = 0;
    /// Returns a function that says what has changed since this call; see `MakeOrderCheck`.
    virtual std::function<QString()> Follow(const trading::TPlacedOrder& order) = 0;
    /// Sends an order that the user has confirmed.
    virtual void Send(const trading::TPlacedOrder& order, TDone done) = 0;
    /// Stores the order for later if the user wants that. True if it is not to be sent now.
    virtual bool PutAway(const trading::TPlacedOrder&) { return false; }
    /// Whether orders are stored for later. They may close a position that is still to be opened.
    virtual bool PutsAway() const { return false; }

    /// Sends market orders, with this word as their price; an empty word returns to the price field.
    void SetMarketPrice(const QString& word);
    void Warn(const QString& text, QWidget* place);

    QWidget& GetFirstField() const override;
    void EnableFields() override;
    void RefreshMaxima() override;
    void ForgetMaxima() override;

    /// Asks again for the largest quantities if there was no position to close: a deal or a cancelled order
    /// may have changed that.
    void TakeReport();

    /// A layout below the order buttons, for the widgets of subclasses.
    QBoxLayout* const extras_;

private:
    /// One of the four orders that the window can send.
    struct TKind {
        trading::EBuySell BuySell;
        trading::EOpenClose OpenClose;
        TOrderButton* Button;
        QLabel* Largest;
        bool IsOffered = true;    // false if it doesn't close the preset position
        bool HasNothing = false;  // no position to close, by the counter's last answer
    };

    QWidget* MakeOrderArea();
    void Arrange();
    void FollowKeys();

    void ContractChanged();
    void ShowMaxima(const QStringList& answers);
    void PlaceFromWindow(const TKind& kind);
    /// Reads account, contract and price; nullopt if one is missing, which the user is told.
    std::optional<trading::TPlacedOrder> ReadInput();

    QTimer askAgain_;  // delays a new request for the largest quantities after a report
    bool isPreset_ = false;
    QString marketPrice_;
    TPriceEdit* edtPrice;
    std::array<TKind, 4> kinds_;  // in the order in which their largest quantities are asked for
};

}  // namespace tradedesk
