#pragma once

#include <QKeyEvent>
#include <QWidget>

#include "tradeprog/order/OrderDesk.h"
#include "tradeprog/order/PriceFollower.h"

class QComboBox;
class QLabel;
class QPushButton;

namespace tradeprog {

class TNumberEdit;

/// What a page does with an entered order instead of sending it.
struct TPanelUse {
    QString Caption;  // text of the panel's button
    /// Takes the order, or returns the problem with it.
    std::function<std::optional<TOrderProblem>(TOrderDraft)> Take;
    /// Additional fields below the quantity, in the order in which Enter moves through them, and the widget
    /// that contains them.
    QWidget* Inputs = nullptr;
    QList<QWidget*> Boxes = {};
    std::function<void()> BeginContract = {};  // clears the prices of the previous contract in these fields
};

/// Whether the key begins a new order: a letter is the first one of a code, wherever it is typed.
bool BeginsOrder(const QKeyEvent& press);

/// The fields and the button for an order, in the main window and in the two order windows. Enter moves
/// through code, side, kind, price and quantity, and then sends the order.
class TOrderPanel : public QWidget {
    Q_OBJECT
public:
    enum class EKind {
        Main,  // the only one that can close positions of today in particular
        Quick,
        ClosePosition,  // only price and quantity can be changed
    };
    TOrderPanel(TOrderDesk& desk, EKind kind, QWidget* parent = nullptr);

    /// Fills the fields; values that the order doesn't have leave theirs unchanged.
    void Fill(const TOrderDraft& order);
    TOrderDraft GetOrder() const;
    QString GetCode() const;

    /// Lets a page take the orders until the next call. nullptr: they are sent. `use` must remain valid.
    void SetUse(const TPanelUse* use);
    /// Puts the price above or below the quantity, as the options say.
    void ApplyInputOrder();
    void FocusCode(const QString& typed = {});
    void FocusPrice();
    void FocusAmount();
    /// Fills in the code's best price for the chosen side, as soon as there is one, unless the user types a
    /// price first.
    void TakePriceOnce();
    /// Sends the order, or gives it to the page: see `SetUse`.
    void SendOrder();
    /// Sends an order at the market's price. Without a live price, nothing is sent.
    void SendAtOnce(EBuySell side, EOpenClose kind);
    /// `on`: other buttons set side and kind.
    void SetChoicesGiven(bool on);

Q_SIGNALS:
    /// Empty while the field contains no known code.
    void CodeChosen(const QString& code);
    /// For `ClosePosition`: the order was sent or declined, or isn't possible.
    void Finished();
    /// For `ClosePosition`: a key that belongs to the next order.
    void TypedBehind(const QKeyEvent& press);
    void Hinted(const QString& text);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void BuildControls();

    /// Returns true if the key was handled.
    bool TakeKey(QWidget& field, const QKeyEvent& press);
    bool CodeKey(const QKeyEvent& press);
    bool ChoiceKey(QComboBox& choice, const QKeyEvent& press);
    bool PriceKey(const QKeyEvent& press);
    bool AmountKey(const QKeyEvent& press);
    void ToggleFollowing();
    /// Moves the focus to the next field, or sends the order after the last one.
    void GoOn(const QWidget& from);
    void Step(const QWidget& from, int direction);

    /// Replaces a shortcut by its code. Returns false if the text isn't one.
    bool ExpandCode();
    void TakeCode();
    void ShowChoices();
    void EnterPrice();
    /// On a new day: so that a mere Enter doesn't send yesterday's price.
    void DropOldPrice();
    /// The step of the code's prices: from Codes.INI, or else one unit of their last decimal.
    double GetPriceStep() const;
    QString MarketPrice() const;
    void FollowMarket();
    /// Shows an arrow beside a price at which the order would be dealt at once.
    void ShowCrossing();
    void ShowSending();
    void AskMaxAmount();
    void ShowAmount(const QString& text);
    /// For another order: answers that are still to come aren't shown either.
    void ForgetAmount();
    /// Selects the text of the focused field, so that typing replaces it.
    void TypeAnew();
    void ShowProblem(const TOrderProblem& problem);

    TOrderDesk& desk_;
    const EKind kind_;
    const TPanelUse* use_ = nullptr;
    QString positionNo_;
    int closable_ = 0;
    int maxAmountsAsked_ = 0;
    /// Whether "1" and "3" choose another code. Not after an order with a mistake: the user may want to
    /// correct it without noticing where the cursor is.
    bool digitsStep_ = true;
    /// Whether the code box has just expanded a shortcut. A letter then begins another code: the digit may
    /// have been meant for another field.
    bool isExpanded_ = false;
    /// The last order of the day that a page hasn't taken only because of its price. If the user confirms it
    /// once more, he insists on the price.
    QString outside_;
    TPriceFollower follower_;
    QString takenCode_;
    QString inputsCode_;                 // `takenCode_` when the additional fields were last shown
    foundation::TSec1900 pricedAt_ = 0;  // when the price last changed

    QComboBox *CodeList, *BS, *HD;
    TNumberEdit *Price, *Amount;
    QLabel *lbNum, *lbHint, *lbOrder;
    QList<QWidget*> priceRow_, amountRow_;  // the widgets of one row
    QPushButton* ButtonNewOrder;
    QList<QWidget*> chain_;  // the fields in the order in which Enter moves through them
};

}  // namespace tradeprog
