#pragma once

#include "tradeprog/windows/QueryPages.h"

class QButtonGroup;
class QComboBox;
class QDateEdit;
class QLabel;
class QLineEdit;
class QPushButton;
class QTabWidget;

namespace tradeprog::money {

/// 资金转帐: moves money between the bank account and the margin account, and lists past transfers.
class TTransferPage : public TQueryPage {
    Q_OBJECT
public:
    explicit TTransferPage(TOrderDesk& desk);

    void Query() override;
    /// 0 while the form for a transfer is shown, which loads nothing.
    int GetOperation() const override;

private:
    QWidget* MakeApplyPage();
    QWidget* MakeHistoryPage();
    QLineEdit* MakeKeyboardField(QPushButton*& keyboard);
    void EditBankMoneyChange();
    void BankListChange();
    void ButtonNewBankApplyClick();
    void SendTransfer(qint64 fen, int direction, const QString& bank, const QString& fundPassword,
                      const QString& memo);
    void QueryBankTransfers();

    QTabWidget* PageControlBank;
    QComboBox* BankList;
    QLineEdit* EditBankMoney;
    QLabel* PanelBankMoneyUpperCase;
    QButtonGroup* RadioGroupBankApplyMode;
    QLineEdit* EditBankUserMemo;
    QLineEdit* EditMovePassword;
    QLabel* Label42;
    QLineEdit* Edit3;
    QPushButton* Button18;
    QPushButton* ButtonNewBankApply;
    QDateEdit *begin_, *end_;
    TReportList* ListViewBank;
    int historyChange_ = 1, shownChange_ = 0;  // possible changes of the history: all, and those shown
};

}  // namespace tradeprog::money
