#pragma once

#include <functional>

#include "dialogs/FormVSkin.h"
#include "foundation/Dialogs.h"
#include "platform/Background.h"
#include "tradedesk/TradeDesk.h"

class QCheckBox;
class QComboBox;

namespace tradedesk {

class TContractPicker;
class TPriceButtons;

/// The base of order windows: account, contract, live prices and quantity, and the steps of an order. The
/// user confirms the order, may type the next one while it is being sent, and is told the result. Then the
/// window closes, unless its check box keeps it open or he has begun the next order.
class TOrderWindow : public dialogs::TFormVSkin {
    Q_OBJECT
protected:
    /// Gets the server's answer to the order: whether it accepts the order, and what to tell the user.
    using TDone = std::function<void(bool isAccepted, const QString& text)>;

    /// `accounts` offers the account names, `stay` is the caption of the check box that keeps the window
    /// open. Prices have at least `decimals` decimals.
    TOrderWindow(ITradeDesk& desk, const QString& caption, QComboBox* accounts, const QString& stay,
                 int decimals, QWidget* parent);

    /// The field in which the user begins to type an order.
    virtual QWidget& GetFirstField() const = 0;
    /// Enables the fields and buttons that can be used now. Called when `IsSending` has changed.
    virtual void EnableFields() = 0;
    /// Asks for the largest quantities in the background, when the user enters the quantity field.
    virtual void RefreshMaxima() = 0;
    /// Clears the largest quantities, as they belong to another order.
    virtual void ForgetMaxima() = 0;

    bool Confirm(const QString& question, const std::function<QString()>& getChange,
                 foundation::EAnswers answers);
    bool IsSending() const { return isSending_; }
    void SetSending(bool on);
    /// What the window title says while an order is being sent.
    virtual QString GetWaitingText() const { return QStringLiteral("正在等待柜台答复"); }
    /// Updates the window title; to be called when `GetWaitingText` has changed.
    void ShowWaiting();
    /// Returns a function that tells the user the answer to a confirmed order, even if the window is closed
    /// by then. It is to be called once.
    TDone MakeTeller(const trading::TPlacedOrder& order);
    /// Named in questions and results, as several servers may have the same account; may be empty.
    virtual QString GetServerName() const { return {}; }
    /// Tells the user that an order was stored for later instead of being sent.
    void TellPutAway(const QString& text, foundation::EMessageKind kind = foundation::EMessageKind::Passing);

    bool eventFilter(QObject* watched, QEvent* event) override;

    ITradeDesk& desk_;
    QComboBox* const cbbUserList;
    TContractPicker* const contract_;
    TPriceButtons* const prices_;
    QComboBox* const cbbAmount;
    QCheckBox* const chkNotClose;
    platform::TBackgroundTask maxima_;

private:
    void NoteFields();
    void NoteTyping() { hasTyped_ = true; }
    /// Whether the user has begun the next order since the last confirmation.
    bool HasBegunNext() const;
    void Finish();

    const QString caption_;
    bool isSending_ = false;
    QStringList confirmed_;  // texts of the fields at the last confirmation
    bool hasTyped_ = false;  // since the last confirmation
};

}  // namespace tradedesk
