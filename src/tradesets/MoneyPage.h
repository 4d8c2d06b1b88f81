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

    TSetAccount& account_;
    bool isSending_ = false;  // the next one may be typed, but not sent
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
