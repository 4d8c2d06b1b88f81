#pragma once

#include <QWidget>

#include "tradesets/SetList.h"

class QButtonGroup;
class QDateEdit;
class QLabel;
class QLineEdit;

namespace tradesets {

/// Money between the bank and the account: what was moved, and the next transfer.
class TMoneyPage : public QWidget {
    Q_OBJECT
public:
    explicit TMoneyPage(TSetAccount& account, QWidget* parent = nullptr);

private:
    QWidget* MakeTransfers();
    QWidget* MakePanel();
    void ShowCapitals();
    void Transfer();
    /// What is wrong with the input, and where; no text when nothing is.
    std::pair<QString, QWidget*> FindFault() const;
    void TakeAnswer(const TSetAccount::TResult& result);
    /// Where the user goes on after a message that he had to close, or that took his keys. Whether he types
    /// the password there or the whole transfer, nothing secret lands in a field where it can be read: Enter
    /// doesn't go on to the memo, but asks whether to send.
    void LeadToPassword();

    TSetAccount& account_;
    bool isSending_ = false;  // the next one may be typed, but not sent
    bool isWhole_ = false;    // amount and memo: only the password is wanted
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
