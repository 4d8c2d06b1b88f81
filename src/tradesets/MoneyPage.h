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
    void TakeAnswer(const TPageSetAccount::TResult& result);
    /// Moves the focus to the password after a message that the user had to close, or that has swallowed his
    /// keys. He may go on with the password or type the whole transfer again: neither puts the password into
    /// a readable field, as Enter then asks whether to send the transfer, and doesn't move on to the memo.
    void FocusPassword();

    TPageSetAccount& account_;
    bool isSending_ = false;  // the next transfer can be typed, but not sent
    bool isWhole_ = false;    // amount and memo are there, only the password is missing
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
