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

/// What a page does with the entered order in place of sending it.
struct TPanelUse {
    QString Caption;  // of the panel's button
    /// Nothing: taken, and the next one can be entered.
    std::function<std::optional<TOrderProblem>(TOrderDraft)> Take;
    /// Further boxes under the quantity, in the order in which Enter goes, and the widget that holds them.
    QWidget* Inputs = nullptr;
    QList<QWidget*> Boxes = {};
};

/// A letter is the first one of a code, wherever it is typed.
bool BeginsOrder(const QKeyEvent& press);

/// Where an order is entered, in the main window and in the two order windows: a few keys lead through code,
/// side, kind, price and quantity to the order.
class TOrderPanel : public QWidget {
    Q_OBJECT
public:
    enum class EKind {
        Main,  // also stands for today's positions
        Quick,
        ClosePosition,  // all but price and quantity is given
    };
    TOrderPanel(TOrderDesk& desk, EKind kind, QWidget* parent = nullptr);

    /// Empty texts leave their box as it is.
    void Fill(const TOrderDraft& order);
    TOrderDraft GetOrder() const;
    QString GetCode() const;

    /// Until the next call; nullptr: orders are sent. What it names must live as long.
    void SetUse(const TPanelUse* use);
    /// Price above quantity, or below it.
    void ApplyInputOrder();
    void FocusCode(const QString& typed = {});
    void FocusPrice();
    void FocusAmount();
    /// The code's best price for the chosen side, as soon as there is one, unless the user types a price
    /// before.
    void TakePriceOnce();
    /// Or what the page does in its place.
    void SendOrder();
    /// At the market's price; without one there is no order.
    void SendAtOnce(EBuySell side, EOpenClose kind);
    /// Side and kind come from elsewhere.
    void SetChoicesGiven(bool on);

Q_SIGNALS:
    /// Empty while the box holds no known code.
    void CodeChosen(const QString& code);
    /// The position's order is on its way, or there will be none.
    void Finished();
    /// Into a window that closes one position, for the order behind it.
    void TypedBehind(const QKeyEvent& press);
    void Hinted(const QString& text);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void BuildControls();

    /// True when the key has done its work.
    bool TakeKey(QWidget& field, const QKeyEvent& press);
    bool CodeKey(const QKeyEvent& press);
    bool ChoiceKey(QComboBox& choice, const QKeyEvent& press);
    bool PriceKey(const QKeyEvent& press);
    bool AmountKey(const QKeyEvent& press);
    void ToggleFollowing();
    /// The next box; from the last one on, the order itself.
    void GoOn(const QWidget& from);
    void Step(const QWidget& from, int direction);

    /// False when the text stands for no other.
    bool ExpandCode();
    void TakeCode();
    void ShowChoices();
    void EnterPrice();
    QString MarketPrice() const;
    void FollowMarket();
    void ShowCrossing();
    void ShowSending();
    void AskMaxAmount();
    void ShowAmount(const QString& text);
    /// What the user types next takes the place of what stands there.
    void TypeAnew();
    void ShowProblem(const TOrderProblem& problem);

    TOrderDesk& desk_;
    const EKind kind_;
    const TPanelUse* use_ = nullptr;
    QString positionNo_;
    int closable_ = 0;
    int maxAmountsAsked_ = 0;
    TPriceFollower follower_;
    QString takenCode_;

    QComboBox *CodeList, *BS, *HD;
    TNumberEdit *Price, *Amount;
    QLabel *lbNum, *lbHint;
    QList<QWidget*> priceRow_, amountRow_;  // what stands beside each other
    QPushButton* ButtonNewOrder;
    QList<QWidget*> chain_;  // in the order in which Enter goes
};

}  // namespace tradeprog
