#pragma once

#include <QWidget>

#include "tradesets/PageSetList.h"

class QButtonGroup;
class QDateEdit;
class QLabel;
class QLineEdit;

namespace tradesets {

/// Money transfers between the bank and the account: a list of them, and the fields for the next one.
class TMoneyPage : public QWidget {
    Q_OBJECT
public:
    explicit TMoneyPage(TPageSetAccount& account, QWidget* parent = nullptr);

private:
    QWidget* MakeTransfers();
    QWidget* MakePanel();
    void ShowCapitals();
    void Transfer();
    /// What is wrong with the input, and the field to correct; an empty text if nothing is.
    std::pair<QString, QWidget*> FindFault() const;
    void TakeAnswer(bool isAccepted);
    /// Moves the focus to the password field after a message. The user may go on there, or type the whole
    /// transfer again, beginning with the amount. In both cases the password must not get into the memo,
    /// where it would be readable. So Enter then asks whether to send the transfer, and doesn't move to the
    /// memo.
    void FocusPassword();

    TPageSetAccount& account_;
    bool isSending_ = false;  // the next transfer can be typed, but not sent
    bool isWhole_ = false;    // amount and memo are filled in, only the password is missing
    QDateEdit* dtpTransferB;
    QDateEdit* dtpTransferE;
    QLineEdit* EditMovePassword;
    QLineEdit* EditBankUserMemo;
    QLineEdit* EditBankMoney;
    QLabel* PanelBankMoneyUpperCase;
    QButtonGroup* RadioGroupBankApplyMode;
    QPushButton* ButtonNewBankApply;
};

}  // namespace tradesets
